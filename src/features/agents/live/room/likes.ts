import { stateHolder, type Watchable } from '@/core/holders'
import { sendLikes } from '../api'
import { type LivingPage, pageTimers } from './pageTimers'

const QUIET_MS = 900

interface Likes {
  /** Of everybody, as the service knows them. */
  readonly total: number
  /** The user's own that it doesn't know yet. */
  readonly pending: number
}

/** Likes go out in batches, one at a time: what is tapped meanwhile is the next one. */
export function createLikes(page: LivingPage, roomId: string) {
  const state = stateHolder<Likes>({ total: 0, pending: 0 })
  const { after } = pageTimers(page)
  let isSending = false
  /** Told while a batch is on its way: it may hold that already, which would be counted twice for a moment. */
  let heard = 0

  async function flush() {
    const count = state.get().pending
    if (count === 0 || isSending) return
    isSending = true
    const before = state.get().total
    try {
      const total = await sendLikes(roomId, count)
      // what others liked meanwhile may be known already
      state.set((now) => ({ total: Math.max(total ?? before + count, heard), pending: now.pending - count }))
    } catch (error) {
      // they go with the next batch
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
