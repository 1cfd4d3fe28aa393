import { loadWithRetries } from '@/core/loadWithRetries'
import { untilKept } from '@/shared/outbox'

/**
 * Sends messages that were waiting for the network, on any page. The messenger's code is only loaded if there are any.
 */
export async function sendWaiting(): Promise<void> {
  await untilKept(['microChat', 'microGroup'])
  await loadWithRetries(() => import('./conversation'))
}
