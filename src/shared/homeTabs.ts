import type { ComponentType } from 'react'

/** The tabs of the home page. Its bar also has a button for the phone, which is no tab. */
export type HomeTab = 'home' | 'square' | 'messages' | 'profile'

/**
 * The tabs that a feature adds to the home page: `export default { square: later(() => import('./SquareTab')) }
 * satisfies HomeTabs` in its `homeTabs.ts`, which the home page finds by itself. A hidden tab stays in the document
 * like a covered page: its effects stop, and start again when it is shown. The tab "home" also fills the area under the
 * navigation bar, whose height is `--bar-room`; the others end above it.
 */
export type HomeTabs = { readonly [Tab in HomeTab]?: ComponentType }
