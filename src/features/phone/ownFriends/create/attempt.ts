import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { fetchAgentRecord, fetchManagedAgents } from '../api'
import type { FriendAgentDraft } from '../form/friendAgentDraft'
import { readFriendAgent } from '../form/friendAgentJson'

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

/** Whether the form still is about it: then it is changed in place of a second one. */
export const isFor = ({ isEarlier, name, phoneNumber }: Attempt, draft: FriendAgentDraft): boolean =>
  !isEarlier || (name === draft.name.trim() && phoneNumber === draft.phoneNumber.trim())

const STILL_TRAVELLING = 10_000

/** One that the service doesn't have by now never arrived. */
export const isOver = ({ at }: Attempt): boolean => Date.now() - at > STILL_TRAVELLING

/** Nothing when it wasn't made. Fails when nobody can tell. */
export async function findMade(
  { name, phoneNumber, knownIds }: Attempt,
  signal?: AbortSignal,
): Promise<string | undefined> {
  for (const { agentId, name: ownName } of await fetchManagedAgents(signal)) {
    if (ownName !== name || knownIds.includes(agentId)) continue
    if (readFriendAgent(await fetchAgentRecord(agentId, signal)).phoneNumber === phoneNumber) return agentId
  }
  return undefined
}
