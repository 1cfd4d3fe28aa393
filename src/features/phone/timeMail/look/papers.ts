import type { CSSProperties } from 'react'
import { assetUrl } from '@/ui/assetUrl'
import styles from './papers.module.css'

/** Papers with a background picture. */
const PICTURED = ['MOON', 'SAKURA', 'AURORA', 'INK', 'LEMON', 'PICNIC']
const PLAIN = ['PLAIN_IVORY', 'PLAIN_BLUSH', 'PLAIN_MIST']

/**
 * Returns the attributes that make an element look like a letter paper. Unknown papers look like "MOON" without its
 * picture.
 */
export function paperLook(code: string) {
  const name = code.toUpperCase()
  const picture = PICTURED.includes(name)
    ? assetUrl(`assets/images/time_mail/paper_${name.toLowerCase()}.webp`)
    : undefined
  return {
    className: styles.paper,
    'data-pictured': picture && '',
    'data-paper': picture || PLAIN.includes(name) ? name : 'MOON',
    style: { '--picture': picture ? `url("${picture}")` : 'none' } as CSSProperties,
  }
}
