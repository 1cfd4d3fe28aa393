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

/** What is kept on the device of an agent that is not made yet. */
export interface KeptCreation extends AgentDraft, SentCreation {}

/** What lies on the device and stands in no open form. */
export interface LeftCreation {
  /** Or "new". */
  readonly draftId: string
  /** Two tabs may have left something of the same draft. */
  readonly place: string
  readonly fields: Partial<AgentDraft>
  /** As an agent was to be made of it. */
  readonly sent?: OpenRequest
  forget(): Promise<void>
}

/** All that is known of words whose draft is gone: what went out last, and what was written after that. */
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
 * What an agent lacks that was made of `sent`, as the form for its changes keeps it. Its lists are saved apart: nobody
 * knows whether the commands that went out with it are there, only that those that were taken out since should go.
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

/** The form for a new agent gives way to that for changes, with what the agent lacks. */
export async function goOnInAgent(agentId: string, forget: () => Promise<void>, edit?: string): Promise<true> {
  if (edit) await leaveWork(keptEditOf(agentId), edit)
  await forget()
  announceSavedAgent(agentId)
  showToast('智能体已经创建好了，在这里接着改', { long: true })
  router.replace('/editAgent', agentId)
  return true
}
