import { expect, test, vi } from 'vitest'
import { endRehearsal, rehearseChat } from './rehearseChat'

const countRows = () => document.querySelectorAll('[data-testid=chat-message]').length

test('a rehearsed chat is gone at once when a real one opens, and none begins afterwards', async () => {
  rehearseChat()
  await vi.waitFor(() => expect(countRows()).toBeGreaterThan(2), 10_000)
  endRehearsal()
  expect([countRows(), document.querySelector('[inert]')]).toEqual([0, null])
  rehearseChat()
  await new Promise((done) => setTimeout(done, 1700))
  expect(document.querySelector('[inert]')).toBeNull()
})
