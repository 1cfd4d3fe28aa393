import type { OutboxEntry } from './entry'
import type { FeatureOutbox } from './index'
import { isRefusal, isTurnedAway } from './refusals'

/**
 * After a lost answer users have their text back, and may continue writing and send it all. If the first text had
 * arrived, it would appear twice. So `withdraw` repeats the old entry with its id, learns from the answer what was
 * made, and deletes that. Fails while the outcome is unknown.
 *
 * Only for an entry that the user is still editing: similar texts don't prove that one replaces the other.
 */
export async function replaceUnsure(
  outbox: FeatureOutbox,
  isReplaced: (entry: OutboxEntry) => boolean,
  withdraw: (entry: OutboxEntry) => Promise<void>,
): Promise<void> {
  await outbox.ready()
  for (const entry of outbox.state.get()) {
    const isUnsure = entry.state !== 'sending' && entry.reason === undefined
    if (!isUnsure || !isReplaced(entry)) continue
    await withdraw(entry).catch((error) => {
      // "too often" says nothing of what the first try has made
      if (!isRefusal(error) || isTurnedAway(error)) throw error
    })
    await outbox.settle(entry.id)
  }
}
