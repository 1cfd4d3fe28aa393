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

test.each<[what: string, entry: Partial<OutboxEntry>, before: Partial<OutboxEntry> | undefined, boolean]>([
  ['refused just now', { state: 'refused' }, { state: 'sending' }, true],
  ['refused before the app started', { state: 'refused' }, undefined, false],
  ['told already', { state: 'refused' }, { state: 'refused' }, false],
  ['waits for the network', { isOffline: true }, { state: 'sending' }, false],
  ['has waited for too long', { isOffline: true, at: Date.now() - HOURS }, undefined, true],
  ['nothing to give back', { state: 'refused', text: '' }, { state: 'sending' }, false],
  ['the user has it back', { state: 'returned' }, { state: 'refused' }, false],
])('%s', (_what, entry, before, isTold) => {
  expect(isStranded({ ...words, ...entry }, before && { ...words, ...before })).toBe(isTold)
})
