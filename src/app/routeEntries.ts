import { type ComponentType, createElement } from 'react'
import { loadAhead, type RouteEntry, type Screens } from '@/core/router'
import { type Route, routes } from './routes'
import { lookOf } from './simulatedLook'
import { UnbuiltPage } from './UnbuiltPage'

/** What each feature registers in its `screens.ts`; those files hold only the way to load a screen. */
const found = import.meta.glob<Screens>('@/features/*/*/screens.ts', { eager: true, import: 'default' })

const screens: Record<string, ComponentType<object>> = Object.assign({}, ...Object.values(found))

/** The table as the router takes it, each location with its screen. */
export const createRouteEntries = (): RouteEntry[] =>
  Object.entries<Route>(routes).map(([pattern, { title, read, ...entry }]) => ({
    ...entry,
    pattern,
    title,
    look: lookOf(pattern),
    prepare: () => loadAhead(screens[pattern]),
    build: (state) => {
      const Screen = screens[pattern]
      return Screen ? createElement(Screen, read(state as never)) : createElement(UnbuiltPage, { title })
    },
  }))

export const missingEntry: RouteEntry = {
  pattern: '*',
  presentation: 'standard',
  build: () => createElement(UnbuiltPage, { title: '页面不存在', message: '这个地址可能已经失效' }),
}
