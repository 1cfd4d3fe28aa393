import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { changeSurely, failUnclear, isRefusal, STILL_TRAVELLING } from '@/shared/outbox'
import { createFriendAgent, fetchAgentRecord, fetchManagedAgents, updateFriendAgent } from '../api'
import type { FriendAgentDraft } from '../form/friendAgentDraft'
import { readFriendAgent } from '../form/friendAgentJson'
import { managedAgents } from '../manage/managedAgents'

/** A request to create an agent that has no clear answer yet. The data is used to find the agent. */
export interface Attempt {
  readonly name: string
  readonly phoneNumber: string
  /** The agents that existed before, if the list was loaded. Creating an agent doesn't wait for it. */
  readonly knownIds: readonly string[]
  /** A hash of the sent draft, to find out whether the user has written more since. */
  readonly print: string
  /** When it was sent, in milliseconds. It can still arrive after the app has given it up. */
  readonly at: number
  /** It was sent at an earlier visit. By now, the form may be about another agent. */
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

/** Whether the draft is for the same agent. Then that agent is changed instead of creating a second one. */
const isFor = ({ isEarlier, name, phoneNumber }: Attempt, draft: FriendAgentDraft): boolean =>
  !isEarlier || (name === draft.name.trim() && phoneNumber === draft.phoneNumber.trim())

/** Returns the id of the created agent, or undefined if it doesn't exist. Rejects if the service can't be asked. */
async function findMade({ name, phoneNumber, knownIds }: Attempt, signal?: AbortSignal): Promise<string | undefined> {
  for (const { agentId, name: ownName } of await fetchManagedAgents(signal)) {
    if (ownName !== name || knownIds.includes(agentId)) continue
    if (readFriendAgent(await fetchAgentRecord(agentId, signal)).phoneNumber === phoneNumber) return agentId
  }
  return undefined
}

/**
 * Creates each agent only once. The service accepts no request id here, so after a lost answer the agent is looked for,
 * and changed instead of creating a second one. `keep` must store the attempt, so that this also works after a restart.
 *
 * Unlike `createRepeatable`, this needn't wait for a request that may still arrive: the service refuses a second agent
 * with the same phone number, and then the first one is changed.
 */
export function createMaking(keep: () => Promise<void>) {
  /** The attempt without a clear answer. */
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
    /** Continues with the stored result of `findOpen`. Returns true if that agent was created. */
    async resume(last: Attempt): Promise<boolean> {
      open = { ...last, isEarlier: true }
      // the form isn't visible until this has ended
      const made = await findMade(last, AbortSignal.timeout(4000)).catch(() => '')
      // if the agent isn't there by now, the request has never arrived
      if (made === undefined && Date.now() - last.at > STILL_TRAVELLING) open = undefined
      return Boolean(made)
    },
    /** Returns the agent's id, or an empty text if the service hasn't returned it. */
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
        // the last try may have arrived only now, so that the phone number is already taken
        const late = last && (await findMade(last).catch(() => undefined))
        if (late) return change(late, draft)
        open = undefined
        throw error
      }
    },
  }
}
