import { expect, test } from 'vitest'
import type { OutboxEntry } from '@/shared/outbox'
import { isStranded } from './unattended'

const HOURS = 7_200_000
const words: OutboxEntry = {
  id: '1',
  order: 1,
  kind: 'microChat',
  place: 'sim:1',
  key: '在吗',
  text: '在吗',
  state: 'undelivered',
  at: Date.now(),
  details: { messageType: 'TEXT' },
}

const overdue = { isOffline: true, at: Date.now() - HOURS }

test.each<[what: string, entry: Partial<OutboxEntry>, before: Parameters<typeof isStranded>[1], boolean]>([
  ['reports a message that was refused just now', { state: 'refused' }, 'sending', true],
  ['does not report a message that was refused before the app started', { state: 'refused' }, undefined, false],
  ['does not report a refusal twice', { state: 'refused' }, 'refused', false],
  ['does not report a message that waits for the network', { isOffline: true }, 'sending', false],
  ['reports a message that had waited too long when the app started', overdue, undefined, true],
  ['reports a message that has just waited too long', overdue, 'waiting', true],
  ['does not report twice that a message has waited too long', overdue, 'undelivered', false],
  ['does not report a message without a text', { state: 'refused', text: '' }, 'sending', false],
  ['does not report a message that has returned to the input', { state: 'returned' }, 'refused', false],
])('%s', (_what, entry, before, isTold) => {
  expect(isStranded({ ...words, ...entry }, before)).toBe(isTold)
})
