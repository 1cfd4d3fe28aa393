/*
 * Small visual parts shared by the date pages: pictures of people and places, a round header
 * button and a tinted icon tile. They keep no state, and inner icons are sized as a share of the
 * outer size.
 */
import type { CSSProperties } from 'react'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { placeImageFor } from '../places'
import styles from './pieces.module.css'

/**
 * An empty `src` shows the person icon at once. With a `src`, the placeholder is an empty element,
 * so the icon appears only if loading fails and doesn't flash before each picture. The image is
 * 2px smaller than the frame: 42px in a 44px avatar.
 */
export function DateAvatar({ src, size }: { src: string; size: number }) {
  const nobody = <Icon name="person" size={size * 0.55} color="var(--text-dim)" />
  return (
    <span className={styles.avatar} style={{ width: size, height: size }}>
      <CachedImageView
        src={src}
        variant="thumb"
        width={size - 2}
        height={size - 2}
        placeholder={src ? <i /> : nobody}
        errorView={nobody}
        style={{ borderRadius: '50%' }}
      />
    </span>
  )
}

/** Fills its container. */
export const PlacePicture = ({ code, eager }: { code: string; eager?: boolean }) => (
  <CachedImageView src={placeImageFor(code)} width="100%" height="100%" eager={eager} />
)

interface RoundButtonProps {
  icon: IconName
  label: string
  onTap: () => void
}

export const HeaderIconButton = ({ icon, label, onTap }: RoundButtonProps) => (
  <ActionButton className={styles.round} label={label} title={label} onTap={onTap}>
    <Icon name={icon} size={20} />
  </ActionButton>
)

/** An icon on a background in its own color. */
export const AccentTile = ({ icon, color, size = 38 }: { icon: IconName; color: string; size?: number }) => (
  <span className={styles.tile} style={{ width: size, height: size, '--tone': color } as CSSProperties}>
    <Icon name={icon} size={size * 0.54} />
  </span>
)
