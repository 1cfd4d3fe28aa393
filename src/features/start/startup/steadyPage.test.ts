import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RouteEntry } from '@/core/router'
import { stack } from '@/core/router/router'
import { findQuietVisit, findSteadyPage } from './steadyPage'

afterEach(() => vi.unstubAllGlobals())

beforeEach(() => {
  const entry = (pattern: string): RouteEntry => ({ pattern, presentation: 'plain', build: () => null })
  stack.setRoutes(['/', '/guide', '/home'].map(entry), entry('*'))
})

test('the home page only counts as quiet while no other page is open above it', () => {
  vi.stubGlobal('document', { activeElement: null })
  stack.go('/home')
  expect(findQuietVisit()).toBeDefined()
  // this page has the same location as the page below it
  void stack.pushPage(null)
  expect(findQuietVisit()).toBeUndefined()
})

test('the home page only counts as steady after the introduction has faded out', () => {
  stack.go('/guide')
  expect(findSteadyPage()).toBeUndefined()
  stack.fadeTo('/home')
  expect(findSteadyPage()).toBeUndefined()
  stack.settle(stack.pages.get().at(-1)?.key ?? '')
  expect(findSteadyPage()?.location).toBe('/home')
})
