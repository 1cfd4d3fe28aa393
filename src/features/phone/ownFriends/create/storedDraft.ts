import { fetchDraft, putDraft } from '@/shared/microChat/api'
import { nextMicros } from '@/shared/microChat/nextMicros'
import { setSurely } from '@/shared/outbox'
import { deleteStoredDraft, NEW_AGENT } from '../api'
import type { FriendAgentDraft } from '../form/friendAgentDraft'
import { readStoredDraft, writeStoredDraft } from '../form/friendAgentJson'

/** The half-written agent that the account keeps for all devices. */
export function createStoredDraft() {
  let revision = 0
  return {
    /** Nothing when there is none. */
    async load(): Promise<FriendAgentDraft | undefined> {
      const stored = await fetchDraft(NEW_AGENT)
      revision = stored.clientRevision
      return readStoredDraft(stored.content)
    },
    async save(draft: FriendAgentDraft) {
      revision = nextMicros(revision)
      const entry = {
        ...NEW_AGENT,
        content: writeStoredDraft(draft),
        displayName: draft.name.trim(),
        avatarUrl: draft.avatarUrl || null,
        clientRevision: revision,
      }
      await setSurely(() => putDraft(entry))
    },
    remove: deleteStoredDraft,
  }
}
