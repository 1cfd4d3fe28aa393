import { expect, test } from 'vitest'
import type { OutboxEntry } from '@/shared/outbox'
import { answerNews, type OpenTurn, type TurnDeed, type TurnNews } from './openTurn'

const none = undefined
const one = (stage: OpenTurn['stage']): OpenTurn => ({ id: 'one', stage })
const other = (stage: OpenTurn['stage']): OpenTurn => ({ id: 'other', stage })

test.each<[string, OpenTurn | undefined, OutboxEntry['state'] | undefined, TurnDeed, Partial<TurnNews>?]>([
  ['nothing was sent', none, none, 'nothing'],
  ['the page hears of its own turn by itself', one('read'), 'refused', 'nothing'],
  ['the same, when the outbox was faster', one('read'), none, 'nothing', { isOpen: false }],

  ['a turn runs that was sent before the page opened', none, 'sending', 'await'],
  ['nobody knows yet what came of it', one('awaited'), 'doubtful', 'nothing'],
  ['it was played after all', one('awaited'), none, 'reload', { isOpen: false }],
  ['it was played after it had been given up', one('undelivered'), none, 'reload', { isOpen: false }],
  ['the save came with it', none, 'doubtful', 'confirm', { isPlayed: true }],
  ['it is repeated from another page', one('undelivered'), 'sending', 'await'],

  ['it never arrived', one('awaited'), 'undelivered', 'offer'],
  ['it never arrived, and the page says so', one('undelivered'), 'undelivered', 'nothing'],
  ['an older one has failed as well', other('refused'), 'undelivered', 'offer'],

  ['a no that the page has told', one('refused'), 'refused', 'nothing'],
  ['a told no is forgotten by the outbox', one('refused'), none, 'nothing', { isOpen: false }],
  ['a no to a turn that was left', none, 'refused', 'giveBack'],
  ['a no after a long doubt', one('awaited'), 'refused', 'giveBack'],
  ['a no below another page', none, 'refused', 'nothing', { isUppermost: false }],
])('%s', (_, turn, state, deed, more) => {
  const entry = state && { id: 'one', state }
  expect(answerNews(turn, { entry, isPlayed: false, isOpen: true, isUppermost: true, ...more })).toBe(deed)
})
