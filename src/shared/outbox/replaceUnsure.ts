import type { OutboxEntry } from './entry'
import type { FeatureOutbox } from './index'
import { isRefusal } from './refusals'

/**
 * Words went out, the answer was lost, the user has them back, writes on and sends it all: if the first lot had arrived,
 * it would stand there twice. `withdraw` repeats such an entry under its id, whose answer says what was made of it, and
 * takes that away. Fails while nobody can tell.
 *
 * Only for an entry that the user is still editing where it was sent. Texts that look alike say nothing: what was
 * published once and is something else must never be taken away.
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
      if (!isRefusal(error)) throw error
    })
    await outbox.settle(entry.id)
  }
}
