import { useHolder } from '@/core/holders'
import { giftImageUrl } from '@/features/money/gifts'
import { AvatarPicture } from '@/shared/avatars/FramedAvatar'
import type { LiveRoom } from '../room/liveRoom'
import styles from './GiftStrip.module.css'

/** The latest gifts, each with a growing count. */
export function GiftStrip({ room }: { room: LiveRoom }) {
  const rows = useHolder(room.giftShow.rows)
  if (rows.length === 0) return null
  return (
    <div className={styles.layer}>
      <div className={styles.strip}>
        {rows.map(({ id, sender, giftName, assetKey, count, bumps }) => (
          <div key={id} className={styles.row} data-mine={room.isMe(sender.userId) ? '' : undefined}>
            <AvatarPicture
              src={sender.avatarUrl}
              diameter={32}
              placeholderIcon={sender.isAnonymous ? 'theater_comedy' : 'person'}
            />
            <span className={styles.words}>
              <strong>{sender.name}</strong>
              <small>送出 {giftName}</small>
            </span>
            <img src={giftImageUrl(assetKey)} alt="" draggable={false} />
            <b key={bumps}>×{count}</b>
          </div>
        ))}
      </div>
    </div>
  )
}

/** A big gift, which fills the stage for a moment. */
export function BigGiftOverlay({ room }: { room: LiveRoom }) {
  const gift = useHolder(room.giftShow.big)
  if (!gift) return null
  return (
    <div key={gift.id} className={styles.big} data-leaving={gift.isLeaving ? '' : undefined}>
      <span className={styles.glow}>
        <img src={giftImageUrl(gift.assetKey)} alt="" draggable={false} />
      </span>
      <p>
        {gift.sender.name} 送出 {gift.giftName} ×{gift.count}
      </p>
    </div>
  )
}
