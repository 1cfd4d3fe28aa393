import { fetchDraft, putDraft } from '@/shared/microChat/api'
import { nextMicros } from '@/shared/microChat/nextMicros'
import { setSurely } from '@/shared/outbox'
import { deleteStoredDraft, NEW_AGENT } from '../api'
import type { FriendAgentDraft } from '../form/friendAgentDraft'
import { readStoredDraft, writeStoredDraft } from '../form/friendAgentJson'

/** The draft of a new agent, which the account stores for all devices. */
export function createStoredDraft() {
  let revision = 0
  /** The revisions that were read or written here. All others come from another page or device. */
  const known = new Set<number>()
  let base: number | undefined
  const read = async () => {
    const stored = await fetchDraft(NEW_AGENT)
    revision = Math.max(revision, stored.clientRevision)
    return stored
  }
  return {
    /** The revision that the form is based on. Undefined until the draft is loaded. */
    base: () => base,
    /** Returns the account's draft, or undefined if there is none or if this form already knows it. */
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
    /** Only deletes a draft that this form knows. Any other one is kept for the next agent. */
    async remove() {
      if (base !== undefined && known.has((await read()).clientRevision)) await deleteStoredDraft()
    },
  }
}
