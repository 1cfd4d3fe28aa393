import type { CSSProperties } from 'react'
import { builtInStickerLabel } from '@/shared/microChat/records/sticker'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './StickerPicture.module.css'

interface StickerPictureProps {
  id: string
  src: string
  name: string
  fit?: 'cover' | 'contain'
}

/** Kinds of those that ship with the app, by how their ids begin. */
const TONES: readonly (readonly [beginning: string, from: string, to: string])[] = [
  ['system-cat', '#fff0d2', '#ffd3bd'],
  ['system-lantern', '#ffe1dc', '#ffb9b0'],
  ['system-mood', '#e6e4ff', '#c9d4ff'],
  ['system-meme-hamster', '#fff3c9', '#f6d58f'],
  ['system-meme-rabbit', '#ffe6f0', '#f8c3da'],
  ['system-meme-otter', '#dff3ee', '#b4dfd5'],
]

/** A sticker at any size. Those that ship with the app are tiles with their words. */
export function StickerPicture({ id, src, name, fit = 'contain' }: StickerPictureProps) {
  const label = builtInStickerLabel(id)
  const [, from, to] = TONES.find(([beginning]) => id.trim().startsWith(beginning)) ?? []
  if (label)
    return (
      <span className={styles.tile} style={{ '--from': from, '--to': to } as CSSProperties}>
        {label}
      </span>
    )
  const broken = (
    <span className={styles.broken}>
      <Icon name="broken_image" size={24} color="#b1b8c4" />
    </span>
  )
  return <CachedImageView src={src} fit={fit} alt={name} errorView={broken} />
}
