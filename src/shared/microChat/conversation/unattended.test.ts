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
  ['refused just now', { state: 'refused' }, 'sending', true],
  ['refused before the app started', { state: 'refused' }, undefined, false],
  ['told already', { state: 'refused' }, 'refused', false],
  ['waits for the network', { isOffline: true }, 'sending', false],
  ['has waited for too long before the app started', overdue, undefined, true],
  ['has just waited for too long', overdue, 'waiting', true],
  ['that was told', overdue, 'undelivered', false],
  ['nothing to give back', { state: 'refused', text: '' }, 'sending', false],
  ['the user has it back', { state: 'returned' }, 'refused', false],
])('%s', (_what, entry, before, isTold) => {
  expect(isStranded({ ...words, ...entry }, before)).toBe(isTold)
})
