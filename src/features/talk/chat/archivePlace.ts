import { type ConversationArchive, fetchArchives } from '@/shared/archives'
import type { ChatStore } from './chatStore'

/**
 * The open conversation with an agent. An agent can have several archives, each with its own conversation. `name` is
 * "agentId#archiveId", or "agentId#" if there are no archives.
 */
export interface ArchivePlace {
  readonly name: string
  /** Whether something that was sent to `place` belongs to this conversation. */
  holds(place: string): boolean
}

/** The id of the agent that a place belongs to. */
export const agentOfPlace = (place: string): string => place.split('#')[0] ?? ''

const byAge = (one: ConversationArchive, other: ConversationArchive) =>
  one.createdAt.localeCompare(other.createdAt) || one.id.localeCompare(other.id, 'en', { numeric: true })

export async function fetchArchivePlace(agentId: string): Promise<ArchivePlace> {
  const archives = await fetchArchives(agentId)
  const open = archives.find(({ isActive }) => isActive)
  const name = `${agentId}#${open?.id ?? ''}`
  // Messages from before there were archives are now in the oldest one.
  const isFirst = open === archives.toSorted(byAge)[0]
  return { name, holds: (place) => [agentId, name].includes(place) || (isFirst && place === `${agentId}#`) }
}

/** Finds out which archive a chat shows. */
export function followArchive({ agentId }: ChatStore) {
  let known: ArchivePlace | undefined
  /** Counts the calls of `forget`, so that answers from before are dropped. */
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

  /** Returns undefined if the request fails. The next call tries again. */
  async function resolve(): Promise<ArchivePlace | undefined> {
    if (known) return known
    asked ??= ask()
    return asked
  }

  return {
    resolve,
    /** The outbox place for new messages. It is only the agent's id while the archive isn't known. */
    place: (): string => known?.name ?? agentId,
    /** True for all archives of this agent. */
    isOfAgent: (place: string): boolean => agentOfPlace(place) === agentId,
    isOpen: (place: string): boolean => place === agentId || known?.holds(place) === true,
    /** The conversation's id in requests. */
    conversationId: async (): Promise<string> => ((await resolve())?.name ?? agentId).replace(/#$/, ''),
    forget() {
      opening++
      known = undefined
      asked = undefined
    },
  }
}

export type OpenArchive = ReturnType<typeof followArchive>
