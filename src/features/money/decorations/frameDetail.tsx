import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { GradientActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './frameDetail.module.css'
import { type AvatarFrameItem, frameKeyOf, frameValidityText } from './records'

interface FrameDetail {
  frame: AvatarFrameItem
  userAvatarUrl: string
  energy: number
  /** True while the frame is being bought, worn or taken off. */
  busy: boolean
}

function FrameDetailSheet({ frame, userAvatarUrl, energy, busy, onAct }: FrameDetail & { onAct: () => void }) {
  const { name, description, owned, equipped, priceEnergy, timeLimited, validUntil, imageUrl, animatedUrl } = frame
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
          onTap={onAct}
        />
        {!owned && <small>当前可用 {energy} 能量 · 购买后永久拥有</small>}
      </div>
    </AppBottomSheet>
  )
}

/** Returns true if the user taps the frame's button. */
export const showFrameDetail = async (detail: FrameDetail): Promise<boolean> =>
  (await showAppSheet<boolean>(({ close }) => <FrameDetailSheet {...detail} onAct={() => close(true)} />, {
    barrier: 0.72,
    careful: true,
  })) === true
