import type { ComponentType } from 'react'

/** The home page's tabs that show something of their own. */
export type HomeTab = 'home' | 'square' | 'messages' | 'profile'

/**
 * What a feature puts into the home page: `export default { square: later(() => import('./SquareTab')) } satisfies
 * HomeTabs` in its `homeTabs.ts`; the home page finds these files by itself. A tab that is left stays, asleep like a
 * covered page: its effects stop, and start again when it is chosen. The first tab reaches under the navigation bar,
 * which takes `--bar-room` at its lower end; the others end above it.
 */
export type HomeTabs = { readonly [Tab in HomeTab]?: ComponentType }
