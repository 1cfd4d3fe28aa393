import { type ConversationArchive, fetchArchives } from '@/shared/archives'
import type { ChatStore } from './chatStore'

/**
 * An agent can have several archives, each a conversation of its own, and one of them is open. The place names both;
 * there is nothing behind the "#" when the agent has none.
 */
export interface ArchivePlace {
  readonly name: string
  /** Whether what was sent to `place` belongs to the conversation that is open. */
  holds(place: string): boolean
}

/** Whose conversation a place is. */
export const agentOfPlace = (place: string): string => place.split('#')[0] ?? ''

const byAge = (one: ConversationArchive, other: ConversationArchive) =>
  one.createdAt.localeCompare(other.createdAt) || one.id.localeCompare(other.id, 'en', { numeric: true })

export async function fetchArchivePlace(agentId: string): Promise<ArchivePlace> {
  const archives = await fetchArchives(agentId)
  const open = archives.find(({ isActive }) => isActive)
  const name = `${agentId}#${open?.id ?? ''}`
  // What was said before there were archives stands in the oldest of them now.
  const isFirst = open === archives.toSorted(byAge)[0]
  return { name, holds: (place) => [agentId, name].includes(place) || (isFirst && place === `${agentId}#`) }
}

/** Knows which archive a chat shows. */
export function followArchive({ agentId }: ChatStore) {
  let known: ArchivePlace | undefined
  /** Rises when another archive may be open. */
  let opening = 0
  let asked: Promise<ArchivePlace | undefined> | undefined

  async function ask(): Promise<ArchivePlace | undefined> {
    const mine = opening
    const place = await fetchArchivePlace(agentId).catch(() => undefined)
    if (mine !== opening) return place
    known = place
    asked = undefined
    return place
  }

  /** Undefined when the service can't be asked; the next call tries again. */
  async function resolve(): Promise<ArchivePlace | undefined> {
    if (known) return known
    asked ??= ask()
    return asked
  }

  return {
    resolve,
    /** Where a message goes; the agent alone while the archive isn't known. */
    place: (): string => known?.name ?? agentId,
    /** In whatever archive. */
    isOfAgent: (place: string): boolean => agentOfPlace(place) === agentId,
    isOpen: (place: string): boolean => place === agentId || known?.holds(place) === true,
    /** The name of the conversation for the service. */
    conversationId: async (): Promise<string> => ((await resolve())?.name ?? agentId).replace(/#$/, ''),
    forget() {
      opening++
      known = undefined
      asked = undefined
    },
  }
}

export type OpenArchive = ReturnType<typeof followArchive>
