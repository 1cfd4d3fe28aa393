import { type CSSProperties, useSyncExternalStore } from 'react'
import * as first from './icons/first'
import type { RoundIcon } from './icons/names'

/**
 * Any Material icon in the rounded style; `_outlined` and `_filled` select the other two. The build includes every icon
 * whose name appears in the sources.
 */
export type IconName = RoundIcon | `${RoundIcon}_${'outlined' | 'filled'}`

let shapes: Partial<Record<string, string>> = first
let loading = false
const watchers = new Set<() => void>()

/** Loads the icons that are not in `icons/first.ts`. */
export async function loadAllIcons() {
  if (loading) return
  loading = true
  try {
    shapes = (await import('virtual:used-icons')).default
    for (const tell of watchers) tell()
  } catch {
    // offline: the next icon that is drawn tries again
    loading = false
  }
}

function watch(tell: () => void) {
  watchers.add(tell)
  return () => {
    watchers.delete(tell)
  }
}

/** the drawing inside the file's own svg element */
const drawingOf = (file: string) => file.slice(file.indexOf('>') + 1, file.lastIndexOf('</svg>'))

export interface IconProps {
  name: IconName
  size?: number
  /** the surrounding text color when left out */
  color?: string
  /** what a screen reader says; without it the icon is decoration */
  label?: string
  className?: string
  style?: CSSProperties
}

export function Icon({ name, size = 24, color, label, className, style }: IconProps) {
  const shape = useSyncExternalStore(watch, () => shapes[name])
  if (shape === undefined) void loadAllIcons()
  return (
    <svg
      className={className}
      style={{ flex: 'none', display: 'block', color, ...style }}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="currentColor"
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={label ? undefined : true}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the markup is an icon file of the build
      dangerouslySetInnerHTML={{ __html: shape ? drawingOf(shape) : '' }}
    />
  )
}
