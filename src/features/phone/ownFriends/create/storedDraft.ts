import { fetchDraft, putDraft } from '@/shared/microChat/api'
import { nextMicros } from '@/shared/microChat/nextMicros'
import { setSurely } from '@/shared/outbox'
import { deleteStoredDraft, NEW_AGENT } from '../api'
import type { FriendAgentDraft } from '../form/friendAgentDraft'
import { readStoredDraft, writeStoredDraft } from '../form/friendAgentJson'

/** The half-written agent that the account keeps for all devices. */
export function createStoredDraft() {
  let revision = 0
  /** What was read or written here: anything else comes from another page or device. */
  const known = new Set<number>()
  let base: number | undefined
  const read = async () => {
    const stored = await fetchDraft(NEW_AGENT)
    revision = Math.max(revision, stored.clientRevision)
    return stored
  }
  return {
    /** Upon which the form is written; nothing while nobody knows whether there is one. */
    base: () => base,
    /** What the account has and this form doesn't know yet; nothing when there is none. */
    async loadNews(): Promise<FriendAgentDraft | undefined> {
      const { content, clientRevision } = await read()
      base = clientRevision
      if (known.has(clientRevision)) return undefined
      known.add(clientRevision)
      return readStoredDraft(content)
    },
    async save(draft: FriendAgentDraft) {
      revision = nextMicros(revision)
      known.add(revision)
      const entry = {
        ...NEW_AGENT,
        content: writeStoredDraft(draft),
        displayName: draft.name.trim(),
        avatarUrl: draft.avatarUrl || null,
        clientRevision: revision,
      }
      await setSurely(() => putDraft(entry))
      base = entry.clientRevision
    },
    /** One that was written elsewhere, or that nobody has seen, waits for the next agent. */
    async remove() {
      if (base !== undefined && known.has((await read()).clientRevision)) await deleteStoredDraft()
    },
  }
}
