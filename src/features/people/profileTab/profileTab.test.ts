/*
 * Checks pinning through the shared agent list and the toast, with the sheet replaced by a
 * function that answers by itself, and separately the opacity for scroll positions. The pin test
 * is one sequence: its refusal step builds on the pin made before.
 */
import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { ownAgents } from '@/shared/agents'
import { toastSlot } from '@/ui/feedback/slots'
import { fadeAmount } from './fadeAmount'
import { offerProfilePin } from './profilePin'

const app = runTestService()
beforeEach(() => toastSlot.clear())
const page = { alive: true }
/**
 * The star puts the order and the pin state into one string.
 */
const names = () => ownAgents.state.get().value?.map(({ agentName, pinned }) => (pinned ? `*${agentName}` : agentName))

test('a pinned agent is listed first, and if the service refuses to pin one, its message is shown', async () => {
  await ownAgents.refresh()
  const last = ownAgents.state.get().value?.at(-1)
  if (!last) throw new Error('no agents')
  await offerProfilePin(page, last, async () => undefined)
  await offerProfilePin(page, last, async () => true)
  // Polled because offerProfilePin does not wait for the list to reload.
  await expect.poll(() => names()?.[0]).toBe(`*${last.agentName}`)
  // One PUT after two offers: the undefined answer sent nothing.
  expect([toastSlot.get()?.text, app.service.seen.filter(({ method }) => method === 'PUT').length]).toEqual([
    '已置顶',
    1,
  ])

  app.service.faults.add({ path: '/model/profile-pin', times: 1, refuse: { code: 400, message: '最多置顶三个' } })
  // `last` was read before the pin, so `pinned` is set by hand here; the refused request must
  // leave the agent first.
  await offerProfilePin(page, { ...last, pinned: true }, async () => true)
  expect([toastSlot.get()?.text, names()?.[0]]).toEqual(['最多置顶三个', `*${last.agentName}`])
})

// The rows fit a ramp over the 48 before the point: (76 - 52) / 48 = 0.5, held at 0 below and at 1
// above.
test.each([
  [100, 52, 0],
  [100, 76, 0.5],
  [100, 100, 1],
  [100, 500, 1],
  [100, -20, 0],
])('a layer that is fully visible at scroll position %i has at position %i an opacity of %d', (point, offset, amount) =>
  expect(fadeAmount(point, offset)).toBe(amount),
)
