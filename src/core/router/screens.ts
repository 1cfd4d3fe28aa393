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
export type ScreenProps<P extends keyof Routes> = Routes[P] extends { read: (state: never) => infer Props }
  ? Props
  : Record<never, never>

type Fill<P extends string> = P extends `${infer Head}/:${string}/${infer Rest}`
  ? `${Head}/${string}/${Fill<Rest>}`
  : P extends `${infer Head}/:${string}`
    ? `${Head}/${string}`
    : P

/** A pattern's locations, with or without a query. */
type LocationOf<P extends string> = Fill<P> | `${Fill<P>}?${string}`

type ArgsOf<R> = R extends { read: (state: RouteState<infer Args>) => unknown } ? Args : never

type Patterns = keyof Routes & string

/** The locations that can't be opened without an argument. */
type Demanding = { [P in Patterns]: Routes[P] extends { needsArgs: true } ? P : never }[Patterns]

/** A location that can be opened without an argument. One that comes from outside must be checked and cast. */
export type AppLocation = LocationOf<Exclude<Patterns, Demanding>>

/** The arguments of `router.push`: a location, and the screen's argument if it has one. */
export type AppTarget =
  [location: AppLocation] | { [P in Patterns]: [location: LocationOf<P>, args: ArgsOf<Routes[P]>] }[Patterns]

/** The screens of a feature, by location: `export default { … } satisfies Screens`. */
export type Screens = { readonly [P in keyof Routes]?: ComponentType<ScreenProps<P>> }
