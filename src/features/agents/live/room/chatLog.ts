import { stateHolder, type Watchable } from '@/core/holders'
import type { LiveMessage } from '../records/messages'

const MOST = 60

export interface ChatLog {
  /** Oldest first. */
  readonly messages: readonly LiveMessage[]
  /** The comments that the user has sent during this visit. Anonymous ones can't be recognized by their sender. */
  readonly sentIds: ReadonlySet<string>
}

/** The comments of a room. Each is listed once, even if it arrives again after it has left the list. */
export function createChatLog() {
  const state = stateHolder<ChatLog>({ messages: [], sentIds: new Set() })
  const seen = new Set<string>()
  const add = (message: LiveMessage): boolean => {
    if (!message.id || seen.has(message.id)) return false
    seen.add(message.id)
    state.set((log) => ({ ...log, messages: [...log.messages, message].slice(-MOST) }))
    return true
  }
  return {
    state: state as Watchable<ChatLog>,
    /** Returns whether the message is new. */
    add,
    say: (id: string, content: string) => add({ id, content }),
    /** Call this for a message that must not be listed. */
    skip: (id: string) => void seen.add(id),
    markSent(id: string) {
      if (id) state.set((log) => ({ ...log, sentIds: new Set([...log.sentIds, id]) }))
    },
  }
}

export type ChatLogHolder = ReturnType<typeof createChatLog>
