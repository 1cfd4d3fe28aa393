/*
 * Checks in the DOM that ending a rehearsal removes its rows, and that asking for another one
 * renders nothing.
 */
import { expect, test, vi } from 'vitest'
import { LoadedChat } from './ChatPage'
import { endRehearsal, rehearseChat } from './rehearseChat'

const countRows = () => document.querySelectorAll('[data-testid=chat-message]').length

test('the hidden sample chat is removed when a real chat opens, and is not rendered again', async () => {
  rehearseChat(LoadedChat)
  await vi.waitFor(() => expect(countRows()).toBeGreaterThan(2), 10_000)
  endRehearsal()
  expect([countRows(), document.querySelector('[inert]')]).toEqual([0, null])
  rehearseChat(LoadedChat)
  // This is longer than the 1500 ms the rehearsal waits, so a second one would be there by now.
  await new Promise((done) => setTimeout(done, 1700))
  expect(document.querySelector('[inert]')).toBeNull()
})
