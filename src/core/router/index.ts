export { useBackGuard, useIsCurrent, usePage, usePageHolder, usePageMemory } from './hooks'
export { useKeptLayout } from './keptLayout'
export { later, loadAhead } from './later'
export { router, waitForNavigator } from './router'
export type { AppLocation, AppTarget, ScreenProps, Screens } from './screens'
export { shareAmongPages } from './shareAmongPages'
export type {
  BackGuard,
  Overlay,
  OverlayOptions,
  Page,
  PageOptions,
  Presentation,
  RouteEntry,
  Router,
  RouteState,
} from './types'
