import { fetchActiveArchive } from '@/shared/archives'
import type { ChatStore } from './chatStore'

/**
 * An agent can have several archives, each a conversation of its own, and one of them is open. The place names both;
 * there is nothing behind the "#" when the agent has none.
 */
export async function fetchArchivePlace(agentId: string): Promise<string> {
  return `${agentId}#${(await fetchActiveArchive(agentId))?.id ?? ''}`
}

/** Knows which archive a chat shows. */
export function followArchive(chat: ChatStore) {
  const { agentId } = chat
  let known: string | undefined

  /** Undefined when the service can't be asked; the next call tries again. */
  async function resolve(): Promise<string | undefined> {
    if (known) return known
    const isSameTimeline = chat.joinRun()
    const place = await fetchArchivePlace(agentId).catch(() => undefined)
    if (isSameTimeline()) known = place
    return place
  }

  return {
    resolve,
    /** Where a message goes; the agent alone while the archive isn't known. */
    place: (): string => known ?? agentId,
    isOpen: (place: string): boolean => place === agentId || place === known,
    /** The name of the conversation for the service. */
    conversationId: async (): Promise<string> => ((await resolve()) ?? agentId).replace(/#$/, ''),
    forget() {
      known = undefined
    },
  }
}

export type OpenArchive = ReturnType<typeof followArchive>
