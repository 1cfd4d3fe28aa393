import type { CSSProperties, ReactNode } from 'react'
import { assetUrl } from '@/ui/assetUrl'
import { cssColor } from '@/ui/form/color'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { type BubbleColors, bubblePaletteFor, framePathOf, luminanceOf, skinKeyOf } from './bubblePalette'
import styles from './ChatBubble.module.css'

export interface ChatBubbleProps extends BubbleColors {
  children: ReactNode
  maxWidth?: CSSProperties['maxWidth']
  /** ignored if the bubble has a frame */
  padding?: CSSProperties['padding']
  showTail?: boolean
  className?: string
}

/**
 * A message in the colors of its sender's skin. Its content can use `--ink`, the text color, and `--accent-light` for
 * highlights.
 */
export function ChatBubble(props: ChatBubbleProps) {
  const { children, maxWidth, padding = '10px 13px', showTail, className, ...colors } = props
  const { skin, mine } = colors
  const palette = bubblePaletteFor(colors)
  // the usual lavender is hard to read on light skins and on the violet of the user's own messages
  const hasOwnAccent = mine || luminanceOf(palette.text) < 0.5
  const framePath = framePathOf(skinKeyOf(skin))
  const frame = framePath && assetUrl(framePath)
  return (
    <div
      className={className ? `${styles.bubble} ${className}` : styles.bubble}
      data-mine={mine ? '' : undefined}
      style={
        {
          '--bubble': cssColor(palette.bubble),
          '--ink': cssColor(palette.text),
          '--accent-light': hasOwnAccent ? 'var(--ink)' : undefined,
          '--edge': cssColor(palette.border),
          '--shade': cssColor(palette.shadow),
          maxWidth,
          padding: frame ? '10px 13px' : padding,
        } as CSSProperties
      }
    >
      {showTail && <i className={styles.tail} />}
      {frame && <span className={styles.frame} style={{ borderImageSource: `url("${frame}")` }} />}
      {children}
      {skin && <Sticker assetKey={skin.assetKey.trim()} imageUrl={skin.imageUrl.trim()} />}
    </div>
  )
}

function Sticker({ assetKey, imageUrl }: { assetKey: string; imageUrl: string }) {
  const address = assetKey ? assetUrl(assetKey) : imageUrl
  return address ? <CachedImageView src={address} fit="contain" className={styles.sticker} /> : null
}
