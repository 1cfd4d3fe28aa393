import { expect, test } from 'vitest'
import type { OutboxEntry } from '@/shared/outbox'
import { answerNews, type OpenTurn, type TurnDeed, type TurnNews } from './openTurn'

const none = undefined
const one = (stage: OpenTurn['stage']): OpenTurn => ({ id: 'one', stage })
const other = (stage: OpenTurn['stage']): OpenTurn => ({ id: 'other', stage })

test.each<[string, OpenTurn | undefined, OutboxEntry['state'] | undefined, TurnDeed, Partial<TurnNews>?]>([
  ['does nothing if no turn is open', none, none, 'nothing'],
  ['does nothing about a turn that the page is still reading', one('read'), 'refused', 'nothing'],
  [
    'does nothing about a turn that the page is still reading, even if the outbox has closed it',
    one('read'),
    none,
    'nothing',
    { isOpen: false },
  ],

  ['waits for a turn that was sent before the page opened', none, 'sending', 'await'],
  ['keeps waiting while the outcome of a turn is unknown', one('awaited'), 'doubtful', 'nothing'],
  ['reloads the save when an awaited turn has been played', one('awaited'), none, 'reload', { isOpen: false }],
  [
    'reloads the save when a turn that was shown as undelivered has been played',
    one('undelivered'),
    none,
    'reload',
    { isOpen: false },
  ],
  ['tells the outbox that the save contains the turn', none, 'doubtful', 'confirm', { isPlayed: true }],
  ['waits for an undelivered turn that is sent again from another page', one('undelivered'), 'sending', 'await'],

  ['offers to repeat an awaited turn that was not delivered', one('awaited'), 'undelivered', 'offer'],
  [
    'does nothing about an undelivered turn that is already shown as failed',
    one('undelivered'),
    'undelivered',
    'nothing',
  ],
  ['offers to repeat an undelivered turn in place of an older refused one', other('refused'), 'undelivered', 'offer'],

  ['does nothing about a refused turn that is already shown as failed', one('refused'), 'refused', 'nothing'],
  ['keeps showing a refused turn after the outbox has closed it', one('refused'), none, 'nothing', { isOpen: false }],
  ['returns the text of a turn that was refused after the user had left', none, 'refused', 'giveBack'],
  ['returns the text of an awaited turn that was refused', one('awaited'), 'refused', 'giveBack'],
  [
    'leaves the text of a refused turn to a newer page with the same save',
    none,
    'refused',
    'nothing',
    { isUppermost: false },
  ],
])('%s', (_, turn, state, deed, more) => {
  const entry = state && { id: 'one', state }
  expect(answerNews(turn, { entry, isPlayed: false, isOpen: true, isUppermost: true, ...more })).toBe(deed)
})
