/*
 * Draws one sticker of the grid, with a star on favorites and a delete button if onDelete is
 * given. It holds no state: tap, long press and delete go straight to the parent's callbacks.
 */
import type { Sticker } from '@/shared/microChat/records/sticker'
import { Icon } from '@/ui/Icon'
import { useLongPress } from '@/ui/useLongPress'
import styles from './StickerCell.module.css'
import { StickerPicture } from './StickerPicture'

interface StickerCellProps {
  sticker: Sticker
  onTap: () => void
  /**
   * Called on a long press.
   */
  onRest: () => void
  /** Only set for stickers that the user has made. */
  onDelete?: () => void
}

export function StickerCell({ sticker, onTap, onRest, onDelete }: StickerCellProps) {
  const { id, name, thumbnailUrl, imageUrl, favorite } = sticker
  const press = useLongPress(onRest)
  // The delete button is a sibling of the sticker's button, since HTML allows no button inside
  // another, and a tap on it therefore doesn't send the sticker.
  return (
    <div className={styles.cell}>
      <button type="button" className={styles.sticker} aria-label={name} {...press} onClick={onTap}>
        <StickerPicture id={id} src={thumbnailUrl || imageUrl} name="" />
        {favorite && (
          <span className={styles.star}>
            <Icon name="star" size={15} color="#ffb020" />
          </span>
        )}
      </button>
      {onDelete && (
        <button
          type="button"
          className={styles.delete}
          title="删除自定义表情"
          aria-label={`删除自定义表情：${name}`}
          onClick={onDelete}
        >
          <Icon name="close" size={15} color="#e5484d" />
        </button>
      )}
    </div>
  )
}
