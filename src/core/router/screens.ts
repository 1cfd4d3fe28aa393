import type { ComponentType } from 'react'
import type { RouteState } from './types'

/**
 * The app's route table puts itself here (see `src/app/routes.ts`), so that features can be checked against it
 * without importing it.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface Register {}

type Routes = Register extends { routes: infer R } ? R : Record<never, never>

/** What the screen at a location receives. */
export type ScreenProps<P extends keyof Routes> = Routes[P] extends { read: (state: RouteState) => infer Props }
  ? Props
  : Record<never, never>

/** The screens of a feature, by location: `export default { … } satisfies Screens`. */
export type Screens = { readonly [P in keyof Routes]?: ComponentType<ScreenProps<P>> }
