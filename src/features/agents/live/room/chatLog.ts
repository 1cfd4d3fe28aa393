import { stateHolder, type Watchable } from '@/core/holders'
import type { LiveMessage } from '../records/messages'

const MOST = 60

export interface ChatLog {
  /** Oldest first. */
  readonly messages: readonly LiveMessage[]
  /** Of what the user has sent during this visit: an anonymous comment can't be known by its sender. */
  readonly sentIds: ReadonlySet<string>
}

/** The comments. Each is listed once, whichever way it comes, also when it has left the list since. */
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
    /** Whether it is new. */
    add,
    say: (id: string, content: string) => add({ id, content }),
    /** It isn't to be listed. */
    skip: (id: string) => void seen.add(id),
    markSent(id: string) {
      if (id) state.set((log) => ({ ...log, sentIds: new Set([...log.sentIds, id]) }))
    },
  }
}

export type ChatLogHolder = ReturnType<typeof createChatLog>
