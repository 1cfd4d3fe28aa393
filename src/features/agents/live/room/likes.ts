import { stateHolder, type Watchable } from '@/core/holders'
import { sendLikes } from '../api'
import { type LivingPage, pageTimers } from './pageTimers'

const QUIET_MS = 900

interface Likes {
  /** The likes of all viewers, as the service counts them. */
  readonly total: number
  /** The user's likes that the service doesn't know yet. */
  readonly pending: number
}

/** Sends likes in batches, one at a time. Taps meanwhile belong to the next batch. */
export function createLikes(page: LivingPage, roomId: string) {
  const state = stateHolder<Likes>({ total: 0, pending: 0 })
  const { after } = pageTimers(page)
  let isSending = false
  /** A total that arrived while a batch was being sent. It may include the batch, so it isn't shown yet. */
  let heard = 0

  async function flush() {
    const count = state.get().pending
    if (count === 0 || isSending) return
    isSending = true
    const before = state.get().total
    try {
      const total = await sendLikes(roomId, count)
      // `heard` may include newer likes of other viewers
      state.set((now) => ({ total: Math.max(total ?? before + count, heard), pending: now.pending - count }))
    } catch (error) {
      // these likes are sent with the next batch
      console.debug(error)
      state.patch({ total: Math.max(before, heard) })
      return
    } finally {
      isSending = false
      heard = 0
    }
    if (state.get().pending > 0) after('send', QUIET_MS, flush)
  }

  return {
    state: state as Watchable<Likes>,
    add() {
      state.set(({ total, pending }) => ({ total, pending: pending + 1 }))
      after('send', QUIET_MS, flush)
    },
    tellTotal(total: number) {
      if (isSending) heard = total
      else state.patch({ total })
    },
  }
}
