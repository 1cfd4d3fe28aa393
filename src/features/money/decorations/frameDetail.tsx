/*
 * Shows one frame in a bottom sheet and hands the user's decision back to the caller. The sheet
 * reads the catalogue and the busy state from the wardrobe's holders, so it stays current while
 * open, but it changes nothing itself. Its button closes the sheet with the frame as the result,
 * and buying, wearing or taking off is up to the caller.
 */
import { useHolder } from '@/core/holders'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { GradientActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './frameDetail.module.css'
import { type AvatarFrameItem, frameKeyOf, frameValidityText } from './records'
import type { FrameWardrobe } from './wardrobes'

interface FrameDetailProps {
  wardrobe: FrameWardrobe
  /** The frame as it was when the sheet was opened. */
  first: AvatarFrameItem
  /**
   * Gets the record currently shown, which may differ from `first`.
   */
  onAct: (frame: AvatarFrameItem) => void
}

function FrameDetailSheet({ wardrobe, first, onAct }: FrameDetailProps) {
  // The defaults let the sheet render from `first` alone if the catalogue has no value.
  const { items = [], userAvatarUrl = '', energy = 0 } = useHolder(wardrobe.catalogue.state).value ?? {}
  const busy = useHolder(wardrobe.state).busyId === first.id
  // Prefers the catalogue's record, since a reload may have changed ownership or price. `first`
  // steps in if the frame is no longer listed.
  const frame = items.find(({ id }) => id === first.id) ?? first
  const { name, description, owned, equipped, priceEnergy, timeLimited, validUntil, imageUrl, animatedUrl } = frame
  // `equipped` outranks `owned`, here and for the icon. A frame that is neither, at a price of
  // 300, reads '300 能量购买并佩戴'.
  const label = equipped ? '卸下头像框' : owned ? '立即佩戴' : `${priceEnergy} 能量购买并佩戴`
  return (
    <AppBottomSheet>
      <div className={styles.detail}>
        <FramedAvatar
          src={userAvatarUrl}
          size={188}
          frameId={frameKeyOf(frame)}
          frameUrl={imageUrl}
          animatedUrl={animatedUrl}
        />
        <h2>{name}</h2>
        <p>{description}</p>
        {timeLimited && validUntil && (
          <span className={styles.until}>
            <Icon name="schedule" size={16} />
            {frameValidityText(frame)} · 到期自动卸下
          </span>
        )}
        <GradientActionButton
          label={label}
          icon={equipped ? 'remove' : owned ? 'check' : 'bolt'}
          height={48}
          busy={busy}
          testId="frame-action"
          onTap={() => onAct(frame)}
        />
        {!owned && <small>当前可用 {energy} 能量 · 购买后永久拥有</small>}
      </div>
    </AppBottomSheet>
  )
}

/** Returns the frame if the user taps its button, which buys it, puts it on or takes it off. */
export const showFrameDetail = (wardrobe: FrameWardrobe, first: AvatarFrameItem) =>
  showAppSheet<AvatarFrameItem>(({ close }) => <FrameDetailSheet wardrobe={wardrobe} first={first} onAct={close} />, {
    barrier: 0.72,
    careful: true,
  })
