import type { CSSProperties } from 'react'

/**
 * Gives an element, and what it holds, an accent of its own. `--accent` alone would leave its tones in the old color: a
 * token that is made from another is worked out where it is written, not where it is used.
 */
export const accentStyle = (accent: string | undefined): CSSProperties | undefined =>
  accent
    ? ({
        '--accent': accent,
        '--accent-tint': 'color-mix(in srgb, var(--accent) 20%, transparent)',
        '--accent-faint': 'color-mix(in srgb, var(--accent) 10%, transparent)',
      } as CSSProperties)
    : undefined
