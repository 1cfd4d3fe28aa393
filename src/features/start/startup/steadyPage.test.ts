import { afterEach, expect, test, vi } from 'vitest'
import type { RouteEntry } from '@/core/router'
import { stack } from '@/core/router/router'
import { findQuietVisit } from './steadyPage'

afterEach(() => vi.unstubAllGlobals())

test('the home page is quiet, but not while something else is read over it', () => {
  vi.stubGlobal('document', { activeElement: null })
  const entry = (pattern: string): RouteEntry => ({ pattern, presentation: 'plain', build: () => null })
  stack.setRoutes(['/', '/home'].map(entry), entry('*'))
  stack.go('/home')
  expect(findQuietVisit()).toBeDefined()
  // it has the location of the page below it
  void stack.pushPage(null)
  expect(findQuietVisit()).toBeUndefined()
})
