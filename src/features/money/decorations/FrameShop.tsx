/*
 * Shows the avatar frames of a wardrobe: the user's avatar with the worn frame, a filter and a
 * grid of tiles. The catalogue supplies the frames, the energy and the avatar, while the
 * wardrobe's state tells which frame is busy and whether something was changed. Tapping a tile
 * opens the detail sheet, and the frame it returns decides whether the wardrobe takes off, wears
 * or buys. Nothing here edits the items, so their new state arrives through the holders.
 */
import { useState } from 'react'
import { useFreshlyLoaded, useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { Tappable } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { Icon } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import { UnloadedView } from '@/ui/UnloadedView'
import styles from './FrameShop.module.css'
import { showFrameDetail } from './frameDetail'
import { type AvatarFrameItem, frameKeyOf, frameValidityText, type WornFrame } from './records'
import type { FrameWardrobe } from './wardrobes'

export function FrameShop({ wardrobe }: { wardrobe: FrameWardrobe }) {
  const { value, error } = useFreshlyLoaded(wardrobe.catalogue)
  const { busyId, changed } = useHolder(wardrobe.state)
  // Translated to 'owned' or 'all' for the segmented choice. The number in its label is counted
  // over all items, so it doesn't depend on the filter.
  const [ownedOnly, setOwnedOnly] = useState(false)
  const load = wardrobe.catalogue.refresh
  // Used only while no catalogue is available. With one, a load error just adds a banner above the
  // frames.
  if (!value) return <UnloadedView holder={wardrobe.catalogue} failedText="装扮中心暂时无法打开" />

  const { items, energy, userAvatarUrl } = value
  // `value.worn` is from the last load, and out of date once the user has changed the frame here
  const worn = items.find(({ equipped }) => equipped) ?? (changed ? undefined : value.worn)
  // An owned frame is listed even if it is disabled, so its owner can still reach it. One that
  // isn't owned appears only if it is enabled and the filter is on 'all'.
  const shown = items.filter(({ owned, enabled }) => owned || (!ownedOnly && enabled))
  async function open(frame: AvatarFrameItem) {
    haptic()
    // Undefined if the sheet is closed without its button, and then nothing happens. Otherwise it
    // is the record the sheet showed last, which may be newer than `frame`, so the decision below
    // must use `chosen`.
    const chosen = await showFrameDetail(wardrobe, frame)
    // `equipped` has to be tested before `owned`: a worn frame that is also owned would otherwise
    // be put on again instead of taken off.
    if (chosen?.equipped) await wardrobe.takeOff()
    else if (chosen?.owned) await wardrobe.wear(chosen)
    else if (chosen) await wardrobe.buy(chosen)
  }
  return (
    <ScrollArea className={styles.page} onRefresh={load}>
      {Boolean(error) && <RefreshFailedBanner onRetry={() => void load()} />}
      <FrameHeaderCard worn={worn} energy={energy} userAvatarUrl={userAvatarUrl} />
      <FormSegmentedChoice
        label="头像框"
        value={ownedOnly ? 'owned' : 'all'}
        onChange={(choice) => setOwnedOnly(choice === 'owned')}
        items={[
          { value: 'all', label: '精选', icon: 'auto_awesome' },
          {
            value: 'owned',
            label: `已拥有 ${items.filter(({ owned }) => owned).length}`,
            icon: 'inventory_2_outlined',
          },
        ]}
      />
      {shown.length === 0 ? (
        <EmptyStateView icon="inventory_2_outlined" title="衣橱还是空的" />
      ) : (
        <div className={styles.grid}>
          {shown.map((frame) => (
            <FrameTile
              key={frame.id}
              frame={frame}
              avatarUrl={userAvatarUrl}
              onTap={frame.id === busyId ? undefined : () => void open(frame)}
            />
          ))}
        </div>
      )}
    </ScrollArea>
  )
}

interface FrameHeaderCardProps {
  /**
   * Undefined if no frame is worn, which also switches the heading.
   */
  worn: WornFrame | undefined
  energy: number
  userAvatarUrl: string
}

/**
 * `worn &&` keeps frameKeyOf from being called without a frame. The avatar is then drawn with no
 * frame id or picture URLs.
 */
function FrameHeaderCard({ worn, energy, userAvatarUrl }: FrameHeaderCardProps) {
  return (
    <section className={styles.header}>
      <span className={styles.circle}>
        <FramedAvatar
          src={userAvatarUrl}
          size={94}
          frameId={worn && frameKeyOf(worn)}
          frameUrl={worn?.imageUrl}
          animatedUrl={worn?.animatedUrl}
        />
      </span>
      <div>
        <h2>{worn ? '正在佩戴' : '今天也很特别'}</h2>
        <p>头像框会展示在个人主页与评论区</p>
        <p className={styles.energy}>
          <Icon name="bolt" size={18} color="var(--coin)" />
          <strong>{energy}</strong> 可用能量
        </p>
      </div>
    </section>
  )
}

interface FrameTileProps {
  frame: AvatarFrameItem
  avatarUrl: string
  /** Undefined while the frame is being bought, worn or taken off. */
  onTap: (() => void) | undefined
}

/**
 * Without `onTap`, a busy tile can't open another sheet for the same frame. Only the tile with the
 * busy id loses its handler, the others stay tappable.
 */
function FrameTile({ frame, avatarUrl, onTap }: FrameTileProps) {
  const { name, owned, equipped, priceEnergy, timeLimited, imageUrl } = frame
  // Shown for owned frames only, as the others show their price. A time limit goes first: a
  // time-limited frame that is being worn shows its validity, not the hint to look at the details.
  const hint = timeLimited ? frameValidityText(frame) : equipped ? '轻触查看详情' : '轻触佩戴'
  return (
    <Tappable className={styles.tile} testId={`frame-${frame.id}`} onTap={onTap}>
      <span className={styles.sample} data-worn={equipped ? '' : undefined}>
        <FramedAvatar src={avatarUrl} size={128} frameId={frameKeyOf(frame)} frameUrl={imageUrl} decorations={false} />
        {owned && <b>{equipped ? '佩戴中' : '已拥有'}</b>}
      </span>
      <strong className={styles.name}>{name}</strong>
      {owned ? (
        <small>{hint}</small>
      ) : (
        <small className={styles.price}>
          <Icon name="bolt" size={15} color="var(--coin)" />
          {priceEnergy}
        </small>
      )}
    </Tappable>
  )
}
