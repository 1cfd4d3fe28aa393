import { router } from '@/core/router'
import { announceSavedAgent } from '@/shared/agents'
import { readChanges, writeChanges } from '@/shared/formChanges'
import { findLeftWork, leaveWork } from '@/shared/keptWork'
import type { OpenRequest } from '@/shared/outbox'
import { showToast } from '@/ui/feedback'
import { type AgentDraft, EMPTY_DRAFT, keptEditOf, keptNameOf } from '../agentDraft'
import { isBegunCommand } from '../agentJson'
import { nameCommand } from '../edit/savedCommands'
import type { UnsavedLists } from '../edit/unsavedList'
import { readAgentDraft } from '../readAgentDraft'
import { bodyIn, type SentCreation } from './sentCreation'

/** What is stored on the device for an agent that hasn't been created yet. */
export interface KeptCreation extends AgentDraft, SentCreation {}

/** Stored text that no open form shows. */
export interface LeftCreation {
  /** The draft's id, or "new". */
  readonly draftId: string
  /** Identifies the stored text, because two tabs may have stored text for the same draft. */
  readonly place: string
  readonly fields: Partial<AgentDraft>
  /** The request that should have created an agent from it. */
  readonly sent?: OpenRequest
  forget(): Promise<void>
}

/** Reads the text of a draft that no longer exists: the last requests, and what the user has changed after them. */
export function readWhole({ sentAgent, sentDraft, ...changes }: Partial<KeptCreation>): Partial<AgentDraft> {
  const requests = [sentAgent, sentDraft].filter((request) => request !== undefined).sort((a, b) => a.at - b.at)
  return Object.assign({}, ...requests.map((request) => readAgentDraft(bodyIn(request))), changes)
}

export async function findLeftCreations(): Promise<LeftCreation[]> {
  const works = await findLeftWork(keptNameOf(''))
  return works.map(({ name, place, text, forget }) => {
    const kept = readChanges<KeptCreation>(text, EMPTY_DRAFT) ?? {}
    return { draftId: name, place, fields: readWhole(kept), sent: kept.sentAgent, forget }
  })
}

const listOf = <T>(list: readonly T[], base: readonly T[] = []) =>
  list.length + base.length > 0 ? { list, base } : undefined

/**
 * Returns what the agent that was created by `sent` doesn't have yet, in the format in which the form for existing
 * agents stores changes. Commands are saved separately, so it is unknown whether the agent has those of `sent`. `base`
 * only contains the ones that the user has removed since.
 */
export function writeEdit(sent: OpenRequest, fields: Partial<AgentDraft>): string | undefined {
  const { commands = [], displayRules = [], ...main } = fields
  const { commands: sentCommands, ...made } = readAgentDraft(bodyIn(sent))
  const names = new Set(commands.map(nameCommand))
  const takenOut = sentCommands.filter((command) => !names.has(nameCommand(command)))
  return writeChanges<Partial<AgentDraft> & UnsavedLists>(made, {
    ...made,
    ...main,
    unsavedCommands: listOf(commands.filter(isBegunCommand), takenOut),
    unsavedRules: listOf(displayRules),
  })
}

/** Replaces the form for a new agent by the one for existing agents. `edit`: what the agent doesn't have yet. */
export async function goOnInAgent(agentId: string, forget: () => Promise<void>, edit?: string): Promise<true> {
  if (edit) await leaveWork(keptEditOf(agentId), edit)
  await forget()
  announceSavedAgent(agentId)
  showToast('智能体已经创建好了，在这里接着改', { long: true })
  router.replace('/editAgent', agentId)
  return true
}
