import type { CSSProperties } from 'react'

/**
 * Sets the accent color for an element and its children, with all its shades. Setting `--accent` alone isn't enough:
 * variables that are computed from it keep the value of the element where they were defined.
 */
export function accentStyle(accent: string | undefined): CSSProperties | undefined {
  if (!accent) return undefined
  const faintTones = {
    '--accent': accent,
    '--accent-tint': 'color-mix(in srgb, var(--accent) 20%, transparent)',
    '--accent-faint': 'color-mix(in srgb, var(--accent) 10%, transparent)',
  }
  // a shade of the current accent can't be computed from itself: then only the faint shades change
  if (accent.includes('var(--accent')) return faintTones as CSSProperties
  return {
    ...faintTones,
    '--accent-deep': 'color-mix(in srgb, var(--accent) 78%, black)',
    '--accent-light': 'color-mix(in srgb, var(--accent) 65%, white)',
    '--accent-gradient': 'linear-gradient(135deg, var(--accent), var(--accent-deep))',
  } as CSSProperties
}
