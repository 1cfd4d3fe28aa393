import { type ComponentType, createElement } from 'react'
import { loadAhead, type RouteEntry, type Screens } from '@/core/router'
import { type Route, routes } from './routes'
import { findRouteLook } from './simulatedLook'
import { UnbuiltPage } from './UnbuiltPage'

/** All screens that features declare in their `screens.ts`. These files only say how to load a screen. */
const found = import.meta.glob<Screens>('@/features/*/*/screens.ts', { eager: true, import: 'default' })

const screens: Record<string, ComponentType<object>> = Object.assign({}, ...Object.values(found))

/** The route table for the router, with the screen of each location. */
export const createRouteEntries = (): RouteEntry[] =>
  Object.entries<Route>(routes).map(([pattern, { title, read, ...entry }]) => ({
    ...entry,
    pattern,
    title,
    look: findRouteLook(pattern),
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
