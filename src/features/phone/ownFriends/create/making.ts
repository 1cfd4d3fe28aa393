import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { changeSurely, failUnclear, isRefusal, STILL_TRAVELLING } from '@/shared/outbox'
import { createFriendAgent, fetchAgentRecord, fetchManagedAgents, updateFriendAgent } from '../api'
import type { FriendAgentDraft } from '../form/friendAgentDraft'
import { readFriendAgent } from '../form/friendAgentJson'
import { managedAgents } from '../manage/managedAgents'

/** A new agent that went out and has no clear answer yet, with what tells it from those that were there before. */
export interface Attempt {
  readonly name: string
  readonly phoneNumber: string
  /** As far as the list had been loaded: making an agent doesn't wait for it. */
  readonly knownIds: readonly string[]
  /** What went out: whoever has written on since is left with the words. */
  readonly print: string
  /** When, in milliseconds: it can still arrive after the app has given it up. */
  readonly at: number
  /** It went out at an earlier visit to the form, which may be about another agent by now. */
  readonly isEarlier?: boolean
}

export const printOf = (draft: FriendAgentDraft): string => bytesToHex(sha256(utf8ToBytes(JSON.stringify(draft))))

const describe = (draft: FriendAgentDraft): Attempt => ({
  name: draft.name.trim(),
  phoneNumber: draft.phoneNumber.trim(),
  knownIds: (managedAgents.state.get().value ?? []).map(({ agentId }) => agentId),
  print: printOf(draft),
  at: Date.now(),
})

/** Whether the form still is about it: then it is changed in place of a second one. */
const isFor = ({ isEarlier, name, phoneNumber }: Attempt, draft: FriendAgentDraft): boolean =>
  !isEarlier || (name === draft.name.trim() && phoneNumber === draft.phoneNumber.trim())

/** Nothing when it wasn't made. Fails when nobody can tell. */
async function findMade({ name, phoneNumber, knownIds }: Attempt, signal?: AbortSignal): Promise<string | undefined> {
  for (const { agentId, name: ownName } of await fetchManagedAgents(signal)) {
    if (ownName !== name || knownIds.includes(agentId)) continue
    if (readFriendAgent(await fetchAgentRecord(agentId, signal)).phoneNumber === phoneNumber) return agentId
  }
  return undefined
}

/**
 * Makes an agent once. The service knows no request ids here: after a lost answer the agent is looked for, and changed in
 * place of making a second one. `keep` writes down what went out, or whoever opens the app again would make it twice.
 */
export function createMaking(keep: () => Promise<void>) {
  /** Nobody knows what became of it. */
  let open: Attempt | undefined

  async function change(agentId: string, draft: FriendAgentDraft): Promise<string> {
    await updateFriendAgent(agentId, draft)
    return agentId
  }

  return {
    findOpen: () => open,
    forget() {
      open = undefined
    },
    /** With what `findOpen` had told at the last visit. Answers whether that agent was made. */
    async resume(last: Attempt): Promise<boolean> {
      open = { ...last, isEarlier: true }
      // the form waits to be shown
      const made = await findMade(last, AbortSignal.timeout(4000)).catch(() => '')
      // one that the service doesn't have by now never arrived
      if (made === undefined && Date.now() - last.at > STILL_TRAVELLING) open = undefined
      return Boolean(made)
    },
    /** Answers the agent's id, empty when the service gave none. */
    async send(draft: FriendAgentDraft): Promise<string> {
      const last = open && isFor(open, draft) ? open : undefined
      const made = last && (await findMade(last).catch(failUnclear))
      if (made) return change(made, draft)
      const now = describe(draft)
      open = now
      void keep()
      try {
        return await changeSurely(
          () => createFriendAgent(draft),
          () => findMade(now),
        )
      } catch (error) {
        if (!isRefusal(error)) throw error
        // the last try may have arrived only now, and has the number
        const late = last && (await findMade(last).catch(() => undefined))
        if (late) return change(late, draft)
        open = undefined
        throw error
      }
    },
  }
}
