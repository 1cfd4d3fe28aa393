import { loadWithRetries } from '@/core/loadWithRetries'
import { untilKept } from '@/shared/outbox'

/**
 * What was said without a network goes out from whatever page the app opens with. The messenger's code sees to that, and
 * comes only when something waits.
 */
export async function sendWaiting(): Promise<void> {
  await untilKept(['microChat', 'microGroup'])
  await loadWithRetries(() => import('./conversation'))
}
