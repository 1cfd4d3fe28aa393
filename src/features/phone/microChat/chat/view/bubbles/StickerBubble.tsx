/*
 * Shows a sticker in the best form available: the built-in picture, else the sticker's own image,
 * else an emoji. The emoji also stands in when the image fails to load.
 */
import { builtInStickerLabel, hasStickerImage } from '@/shared/microChat/records/sticker'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { StickerPicture } from '../../../stickers/StickerPicture'
import type { BubbleProps } from './bubble'
import styles from './StickerBubble.module.css'

const EMOJIS: Readonly<Record<string, string>> = {
  shy: '☺️',
  happy: '😆',
  cry: '🥺',
  angry: '😤',
  hug: '🫂',
  thanks: '🙏',
  speechless: '😶',
}

/**
 * `Object.hasOwn` ignores inherited properties: `cry` gives 🥺, while `toString` or an unknown key
 * gives 😊 and not a function from the prototype.
 */
const EmojiTile = ({ emojiKey = '' }: { emojiKey?: string }) => (
  <span className={styles.emoji}>{Object.hasOwn(EMOJIS, emojiKey) ? EMOJIS[emojiKey] : '😊'}</span>
)

export function StickerBubble({ message: { sticker, stickerId = '', stickerKey } }: Pick<BubbleProps, 'message'>) {
  // The id inside the sticker record takes precedence over the one on the message, which is enough
  // to find a built-in sticker without a record.
  const id = sticker?.id ?? stickerId
  const label = builtInStickerLabel(id)
  if (label)
    return (
      <span className={styles.tile}>
        <StickerPicture id={id} src="" name={label} />
      </span>
    )
  const tile = <EmojiTile emojiKey={stickerKey} />
  // A missing record and a record without an image end the same way, with the emoji.
  if (!sticker || !hasStickerImage(sticker)) return tile
  return (
    <CachedImageView
      src={sticker.imageUrl}
      fit="contain"
      width={112}
      height={112}
      alt={sticker.name}
      placeholder={
        <span className={styles.loading}>
          <Spinner size={22} />
        </span>
      }
      errorView={tile}
    />
  )
}
