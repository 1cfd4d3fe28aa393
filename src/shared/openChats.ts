import { stateHolder } from '@/core/holders'

type Listener = (agentId: string) => void

/**
 * The chats that are open now; those of the phone's messenger by their place, such as "sim:10001". A notice of a new
 * message asks it whether the chat is already in front, and has it reload then, in place of a banner.
 */
function createOpenChatRegistry() {
  /** A chat that is open twice is in it twice. */
  const open = new Set<{ readonly id: string; readonly isInFront: () => boolean }>()
  const listeners = new Set<Listener>()
  const openings = stateHolder(0)
  return {
    /** Answers the way to take the chat off again. */
    registerOpenChat(agentId: string, isInFront: () => boolean): () => void {
      const chat = { id: agentId.trim(), isInFront }
      open.add(chat)
      openings.set((count) => count + 1)
      return () => void open.delete(chat)
    },
    /** Told when a chat has opened. */
    onOpen: openings.watch,
    /** Only a chat on top counts: one that lies under another page still gets its banner. */
    isChatOpen(agentId: string): boolean {
      const id = agentId.trim()
      return id !== '' && [...open].some((chat) => chat.id === id && chat.isInFront())
    },
    /** Also under other pages. */
    hasPage: (agentId: string): boolean => [...open].some(({ id }) => id === agentId.trim()),

    /** The agent has written something that the app doesn't know yet. */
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
