import { stateHolder } from '@/core/holders'

type Listener = (agentId: string) => void

/**
 * The chats that are open, by the agent's id, or by a place such as "sim:10001" for the phone's messenger. If a new
 * message arrives for the chat on top, that chat reloads, and there is no banner.
 */
function createOpenChatRegistry() {
  /** A chat that is open twice has two entries. */
  const open = new Set<{ readonly id: string; readonly isInFront: () => boolean }>()
  const listeners = new Set<Listener>()
  const openings = stateHolder(0)
  return {
    /** Returns a function that removes the chat. */
    registerOpenChat(agentId: string, isInFront: () => boolean): () => void {
      const chat = { id: agentId.trim(), isInFront }
      open.add(chat)
      openings.set((count) => count + 1)
      return () => void open.delete(chat)
    },
    /** Calls the listener when a chat was opened. */
    onOpen: openings.watch,
    /** Whether the chat is on top. If it lies under another page, a new message is announced by a banner. */
    isChatOpen(agentId: string): boolean {
      const id = agentId.trim()
      return id !== '' && [...open].some((chat) => chat.id === id && chat.isInFront())
    },
    /** Whether the chat is open, also under other pages. */
    hasPage: (agentId: string): boolean => [...open].some(({ id }) => id === agentId.trim()),

    /** Makes the open chats of this agent load its new message. */
    announceChatMessage(agentId: string) {
      const id = agentId.trim()
      if (id) for (const listener of [...listeners]) listener(id)
    },
    onChatMessage(listener: Listener): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

export const openChats = createOpenChatRegistry()
