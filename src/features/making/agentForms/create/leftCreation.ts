import { asJsonObject, parseJson, readOptionalText } from '@/core/json'
import type { AppTarget, Page } from '@/core/router'
import { announceSavedAgent, fetchMyAgents } from '@/shared/agents'
import { readChanges, writeChanges } from '@/shared/formChanges'
import { findLeftWork, leaveWork } from '@/shared/keptWork'
import type { OpenRequest } from '@/shared/outbox'
import { showToast } from '@/ui/feedback'
import { type AgentDraft, EMPTY_DRAFT, keptEditOf, keptNameOf } from '../agentDraft'
import { isBegunCommand } from '../agentJson'
import { createModel } from '../api'
import type { UnsavedLists } from '../edit/unsavedList'
import { readAgentDraft } from '../readAgentDraft'

/** What is kept on the device of an agent that is not made yet. */
export interface KeptCreation extends AgentDraft {
  /** What went out, while nobody knows whether it was made. */
  readonly sentAgent?: OpenRequest
  readonly sentDraft?: OpenRequest
}

/** Words whose draft is gone, because an agent was made of it or because it was deleted on another device. */
export interface LeftCreation {
  readonly fields: Partial<AgentDraft>
  /** As an agent was to be made of it. */
  readonly sent?: OpenRequest
  forget(): Promise<void>
}

export const bodyIn = ({ key }: OpenRequest) => asJsonObject(parseJson(key)) ?? {}

/** Of which the agent was to be made. */
export const draftIn = (sent: OpenRequest) => readOptionalText(bodyIn(sent).draft_id)

const listOf = <T>(list: readonly T[]) => (list.length > 0 ? { list, isWhole: true } : undefined)

/** What an agent lacks that was made of `sent`, as the form for its changes keeps it. Its lists are saved apart. */
function writeEdit(sent: OpenRequest, { commands = [], displayRules = [], ...fields }: Partial<AgentDraft>) {
  const { commands: _commands, ...made } = readAgentDraft(bodyIn(sent))
  return writeChanges<Partial<AgentDraft> & UnsavedLists>(made, {
    ...made,
    ...fields,
    unsavedCommands: listOf(commands.filter(isBegunCommand)),
    unsavedRules: listOf(displayRules),
  })
}

export const hasAll = ({ sent, fields }: LeftCreation): boolean => sent !== undefined && !writeEdit(sent, fields)

export interface KeptCreationPlace {
  /** Or "new". */
  readonly draftId: string
  /** Two tabs may have left something of the same draft. */
  readonly place: string
  readonly left: LeftCreation
}

/** What lies on the device and stands in no open form. */
export async function findKeptCreations(): Promise<KeptCreationPlace[]> {
  const works = await findLeftWork(keptNameOf(''))
  return works.map(({ name, place, text, forget }) => {
    const { sentAgent: sent, sentDraft, ...changes } = readChanges<KeptCreation>(text, EMPTY_DRAFT) ?? {}
    const requests = [sent, sentDraft].filter((request) => request !== undefined).sort((a, b) => a.at - b.at)
    const fields = Object.assign({}, ...requests.map((request) => readAgentDraft(bodyIn(request))), changes)
    return { draftId: name, place, left: { fields, sent, forget } }
  })
}

/** The same request once more tells which agent was made. Nothing when its author has deleted it since. */
async function findAgent(sent: OpenRequest): Promise<string | undefined> {
  const made = await createModel(bodyIn(sent), sent.id)
  return made && (await fetchMyAgents()).some(({ agentId }) => agentId === made) ? made : undefined
}

/**
 * Opens the place where such words can be finished: the changes of the agent that was made, or else a new form. Answers
 * when that has closed, if `open` does.
 */
export async function takeFurther(
  page: Pick<Page, 'alive'>,
  { fields, sent, forget }: LeftCreation,
  open: (...target: AppTarget) => unknown,
): Promise<void> {
  const agentId = sent && (await findAgent(sent))
  // they stay where they are, also for a user who has signed out meanwhile
  if (!page.alive) return
  const edit = sent && agentId ? writeEdit(sent, fields) : undefined
  if (!agentId) await leaveWork(keptNameOf(undefined), JSON.stringify(fields))
  else if (edit) await leaveWork(keptEditOf(agentId), edit)
  await forget()
  if (!agentId) return void (await open('/createAgent'))
  announceSavedAgent(agentId)
  showToast('智能体已经创建好了，在这里接着改', { long: true })
  await open('/editAgent', agentId)
}
