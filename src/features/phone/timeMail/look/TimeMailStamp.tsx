/*
 * Draws a square postage stamp: a toothed SVG frame with a picture or an icon on it. The code is
 * looked up in a table that gives the frame color and a fallback icon. Codes outside the table
 * request no picture and get the accent color with a star-like icon instead.
 */
import type { CSSProperties } from 'react'
import { assetUrl } from '@/ui/assetUrl'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './TimeMailStamp.module.css'

/** The icon is shown if the stamp's picture can't be loaded. */
const STAMPS: Record<string, { color: string; icon: IconName }> = {
  STAR: { color: 'var(--accent)', icon: 'auto_awesome' },
  FLOWER: { color: 'var(--rose)', icon: 'local_florist' },
  WAVE: { color: 'var(--mint)', icon: 'waves' },
  CLOCK: { color: 'var(--gold)', icon: 'schedule' },
  STRAWBERRY: { color: 'var(--rose)', icon: 'local_florist' },
  CLOUD: { color: '#79a8d2', icon: 'cloud' },
  TRAIN: { color: 'var(--mint)', icon: 'train' },
  LUCKY: { color: 'var(--accent)', icon: 'spa' },
}

const TOOTH = 8
const DEPTH = 1.8

/** The perforated edge of a square stamp. */
function drawTeeth(size: number): string {
  const teeth: string[] = []
  // Each step adds one tooth to all four sides, cut off at the corner. With a size of 36 the last
  // step starts at 32, and both its middle and its end are limited to 36, so nothing is drawn
  // outside the view box.
  for (let at = 0; at <= size; at += TOOTH) {
    const [middle, end] = [Math.min(at + TOOTH / 2, size), Math.min(at + TOOTH, size)]
    teeth.push(
      `M${at} 0L${middle} ${DEPTH}L${end} 0M${at} ${size}L${middle} ${size - DEPTH}L${end} ${size}`,
      `M0 ${at}L${DEPTH} ${middle}L0 ${end}M${size} ${at}L${size - DEPTH} ${middle}L${size} ${end}`,
    )
  }
  return teeth.join('')
}

interface TimeMailStampProps {
  code: string
  size: number
  isSelected?: boolean
}

export function TimeMailStamp({ code, size, isSelected = false }: TimeMailStampProps) {
  // The table is keyed in upper case, while the file names of the pictures are in lower case, so
  // the code may arrive in either.
  const name = code.toUpperCase()
  const known = STAMPS[name]
  const { color, icon } = known ?? { color: 'var(--accent)', icon: 'auto_awesome' as const }
  const glyph = <Icon name={icon} size={size * 0.46} />
  return (
    <span
      className={styles.stamp}
      style={{ width: size, height: size, '--stamp': color } as CSSProperties}
      data-selected={isSelected ? '' : undefined}
    >
      <svg className={styles.frame} viewBox={`0 0 ${size} ${size}`} aria-hidden="true">
        <path d={drawTeeth(size)} />
      </svg>
      {known ? (
        <CachedImageView
          src={assetUrl(`assets/images/time_mail/stamp_${name.toLowerCase()}.webp`) ?? ''}
          width={size * 0.86}
          height={size * 0.86}
          style={{ borderRadius: 4 }}
          placeholder={<i />}
          errorView={glyph}
        />
      ) : (
        glyph
      )}
    </span>
  )
}
