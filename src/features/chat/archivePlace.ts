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
export function followArchive({ agentId }: ChatStore) {
  let known: string | undefined
  /** Rises when another archive may be open. */
  let opening = 0

  /** Undefined when the service can't be asked; the next call tries again. */
  async function resolve(): Promise<string | undefined> {
    if (known) return known
    const mine = opening
    const place = await fetchArchivePlace(agentId).catch(() => undefined)
    if (mine === opening) known = place
    return place
  }

  return {
    resolve,
    /** Where a message goes; the agent alone while the archive isn't known. */
    place: (): string => known ?? agentId,
    /** In whatever archive. */
    isOfAgent: (place: string): boolean => place === agentId || place.startsWith(`${agentId}#`),
    isOpen: (place: string): boolean => place === agentId || place === known,
    /** The name of the conversation for the service. */
    conversationId: async (): Promise<string> => ((await resolve()) ?? agentId).replace(/#$/, ''),
    forget() {
      opening++
      known = undefined
    },
  }
}

export type OpenArchive = ReturnType<typeof followArchive>
