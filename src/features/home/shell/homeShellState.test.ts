/*
 * Checks the rule for the unread dot and the exit hint with plain values and a clock set by hand.
 */
import { expect, test } from 'vitest'
import { noticeCounts } from '@/features/notices/systemNotices'
import { createExitHint, hasUnreadMessages } from './homeShellState'

test('there are unread messages if there are new notices of any kind or unread chats', () => {
  const nothing = noticeCounts.state.get()
  // Neither a total of comments nor a chat with 0 unread messages counts as unread.
  expect(hasUnreadMessages({ ...nothing, commentsTotal: 3, chatUnread: new Map([['a', 0]]) })).toBe(false)
  expect(hasUnreadMessages({ ...nothing, follows: 1 })).toBe(true)
  expect(hasUnreadMessages({ ...nothing, chatUnread: new Map([['a', 1]]) })).toBe(true)
})

test('only a second press of the back key within two seconds leaves the app', () => {
  let time = 0
  const done: string[] = []
  const hint = createExitHint({
    show: () => done.push('show'),
    hide: () => {},
    leave: () => done.push('leave'),
    now: () => time,
  })
  // The presses come at 0, 2100, 4000 and 4000. The first is valid until 2000, so the second only
  // arms again, until 4100. The third leaves and disarms, so the fourth shows the hint once more.
  hint.press()
  time = 2_100
  hint.press()
  time += 1_900
  hint.press()
  hint.press()
  expect(done).toEqual(['show', 'show', 'leave', 'show'])
})
