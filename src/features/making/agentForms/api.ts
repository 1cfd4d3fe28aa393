import {
  ApiException,
  apiDelete,
  apiGet,
  apiPost,
  apiPut,
  askList,
  askObject,
  encodePathSegment,
  raisingCall,
} from '@/core/api'
import { asJsonObject, type JsonObject, readText } from '@/core/json'
import { type AgentCategory, readCategory } from '@/shared/agentCategories'
import { type AgentCommand, commandToJson } from '@/shared/commands'
import { type DisplayRule, displayRuleToJson, parseDisplayRules } from '@/shared/displayRules'
import { removeSurely, setSurely } from '@/shared/outbox'
import type { AgentDraft } from './agentDraft'
import { agentEditBody, isCompleteCommand } from './agentJson'
import { type DraftSummary, readDraftSummaries } from './drafts/draftSummary'
import { readEditedCommands } from './readAgentDraft'

export async function proposeCategory(name: string): Promise<AgentCategory> {
  const call = apiPost('/model/first-type/submissions', { body: { name } })
  const category = readCategory(await askObject('分类提交失败', call, '分类提交失败，请稍后重试'))
  if (!category.id) throw new ApiException('分类提交失败，请稍后重试')
  return category
}

/**
 * `agent` is made by `draftToJson`. Returns the new agent's id. Requests with the same request id only create one
 * agent.
 */
export async function createAgent(agent: JsonObject, requestId: string): Promise<string> {
  const body = { ...agent, request_id: requestId }
  return readText(await raisingCall('创建失败，请稍后重试', apiPost('/model/createModel', { body })))
}

/** The answer is read by `readEditedAgent`. */
export async function fetchEditedAgent(agentId: string): Promise<JsonObject> {
  const call = apiGet('/model/getEditModelInfo', { query: { model_id: agentId } })
  return askObject('获取智能体信息失败', call)
}

export async function editAgent(draft: AgentDraft, agentId: string): Promise<void> {
  const body = agentEditBody(draft, agentId)
  await setSurely(() => raisingCall('保存失败', apiPost('/model/editModel', { body })))
}

export async function fetchCommands(agentId: string): Promise<AgentCommand[]> {
  const call = apiGet('/agent/commands', { query: { model_id: agentId } })
  return readEditedCommands(await askList('指令列表加载失败', call))
}

/** Replaces all commands of the agent. Incomplete ones are left out. */
export async function saveCommands(agentId: string, commands: readonly AgentCommand[]): Promise<void> {
  const body = { model_id: agentId, commands: commands.filter(isCompleteCommand).map(commandToJson) }
  await setSurely(() => raisingCall('指令保存失败', apiPost('/agent/commands/save', { body })))
}

/** Includes rules that are switched off. */
export async function fetchAllDisplayRules(agentId: string): Promise<DisplayRule[]> {
  const call = apiGet('/agent/display-regex', { query: { model_id: agentId } })
  return parseDisplayRules(await raisingCall('正则规则加载失败', call))
}

/** Whether the user has entered anything into the rule. */
export const isBegunRule = ({ scriptName, findRegex, replaceWith }: DisplayRule) =>
  (scriptName + findRegex + replaceWith).trim() !== ''

/** A rule without a search pattern does nothing, and is left out. */
export const isCompleteRule = ({ findRegex }: DisplayRule) => findRegex.trim() !== ''

export async function saveDisplayRules(agentId: string, rules: readonly DisplayRule[]): Promise<void> {
  const scripts = rules.filter(isCompleteRule).map(displayRuleToJson)
  const body = { model_id: agentId, scripts }
  await setSurely(() => raisingCall('正则规则保存失败', apiPut('/agent/display-regex', { body })))
}

/** `agent` is made by `draftToJson`. Returns the draft's id, which the service assigns to a new draft. */
export async function saveDraft(agent: JsonObject, requestId: string): Promise<string | undefined> {
  const draftId = readText(agent.draft_id) || undefined
  const body = { ...agent, request_id: requestId }
  const data = await raisingCall('草稿保存失败', apiPost(`/model/${draftId ? 'updateDraft' : 'createDraft'}`, { body }))
  return draftId ?? (readText(asJsonObject(data)?.draft_id) || undefined)
}

/** The answer is read by `readAgentDraft`. */
export async function fetchDraft(draftId: string): Promise<JsonObject> {
  const call = apiGet('/model/getDraftInfo', { query: { draft_id: draftId } })
  return askObject('草稿加载失败', call)
}

export const fetchDrafts = async (): Promise<DraftSummary[]> =>
  readDraftSummaries(await askList('草稿加载失败', apiGet('/model/getDraftList')))

/** Throws if the drafts can't be loaded. */
export const hasDraft = async (id: string): Promise<boolean> =>
  (await fetchDrafts()).some(({ draftId }) => draftId === id)

export const deleteDraft = removeSurely((draftId) =>
  raisingCall('草稿删除失败', apiDelete(`/model/drafts/${encodePathSegment(draftId)}`)),
)
