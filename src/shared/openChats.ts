type Listener = (agentId: string) => void

/**
 * The chats that are open now. A notice of a new message asks it whether the chat is already in front, and has it
 * reload then, in place of a banner.
 */
export function createOpenChatRegistry() {
  /** Newest last; a chat that is open twice is in it twice. */
  const open: string[] = []
  const listeners = new Set<Listener>()
  return {
    /** Answers the way to take the chat off again. */
    registerOpenChat(agentId: string): () => void {
      const id = agentId.trim()
      if (!id) return () => {}
      open.push(id)
      let isOpen = true
      return () => {
        if (isOpen) open.splice(open.lastIndexOf(id), 1)
        isOpen = false
      }
    },
    /** Only the chat on top counts: one that lies under another still gets its banner. */
    isChatOpen: (agentId: string): boolean => agentId.trim() !== '' && open.at(-1) === agentId.trim(),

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
