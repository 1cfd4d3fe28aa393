import { expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { type CardKind, openCreationEntry } from './openCreationEntry'

const agent = { route: '/createAgent' } as const

test.each<[CardKind | undefined, boolean, unknown[]]>([
  ['SINGLE', true, [['/createAgent']]],
  ['GROUP', true, [['/createCard', { card_type: 'GROUP' }]]],
  ['GAME', true, [['/createCard', { card_type: 'GAME' }]]],
  ['LIVE', true, [['/createLiveCard']]],
  [undefined, true, []],
  ['SINGLE', false, []],
])('choosing the kind %s while the page is open (%s) opens %j', async (kind, alive, opened) => {
  const push = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  await openCreationEntry(agent, { alive }, async () => kind)
  expect(push.mock.calls).toEqual(opened)
  push.mockRestore()
})
