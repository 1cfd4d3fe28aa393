import type { CSSProperties } from 'react'

/**
 * Gives an element, and what it holds, an accent of its own. `--accent` alone would leave its tones in the old color: a
 * token that is made from another is worked out where it is written, not where it is used.
 */
export function accentStyle(accent: string | undefined): CSSProperties | undefined {
  if (!accent) return undefined
  const faintTones = {
    '--accent': accent,
    '--accent-tint': 'color-mix(in srgb, var(--accent) 20%, transparent)',
    '--accent-faint': 'color-mix(in srgb, var(--accent) 10%, transparent)',
  }
  // a tone of the present accent can't be made from itself: then the others stay
  if (accent.includes('var(--accent')) return faintTones as CSSProperties
  return {
    ...faintTones,
    '--accent-deep': 'color-mix(in srgb, var(--accent) 78%, black)',
    '--accent-light': 'color-mix(in srgb, var(--accent) 65%, white)',
    '--accent-gradient': 'linear-gradient(135deg, var(--accent), var(--accent-deep))',
  } as CSSProperties
}
