/*
 * Sends the persona requests and turns the answers into typed objects. Drafts of the user's own
 * personas go out through `draftToJson`, and the list functions return the active persona first,
 * because `readPersonaList` sorts. The personas for one agent or archive are sent inside
 * `setSurely`, while creating a persona is a plain request here; `createNewPersona` adds the
 * protection against duplicates.
 */
import { apiDelete, apiGet, apiPost, apiPut, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { setSurely } from '@/shared/outbox'
import { type AgentPersona, agentPersonaToJson, readAgentPersona } from './agentPersona'
import { type Persona, type PersonaDraft, readPersona, readPersonaList } from './persona'
import { readSavePersona, type SavePersona, savePersonaToJson } from './savePersona'

/**
 * Encoding keeps an id that contains a slash within one path segment.
 */
const pathOf = (id: string) => `/user/personas/${encodePathSegment(id)}`

/**
 * Outer spaces are cut only on sending, so a stored persona can differ from its draft by them.
 * `holdsDraft` trims both sides and still finds them equal.
 */
const draftToJson = (draft: PersonaDraft) => ({
  title: draft.title.trim(),
  persona_name: draft.personaName.trim(),
  persona_sex: draft.personaSex,
  persona_prompt: draft.personaPrompt.trim(),
  poke_text: draft.pokeText.trim(),
})

const UNREADABLE = '人设返回格式异常'

export const listPersonas = async (): Promise<Persona[]> =>
  readPersonaList(await raisingCall('人设列表获取失败', apiGet('/user/personas')))

export const createPersona = async (draft: PersonaDraft): Promise<Persona> =>
  readPersona(await askObject('人设创建失败', apiPost('/user/personas', { body: draftToJson(draft) }), UNREADABLE))

export const updatePersona = async (id: string, draft: PersonaDraft): Promise<Persona> =>
  readPersona(await askObject('人设保存失败', apiPut(pathOf(id), { body: draftToJson(draft) }), UNREADABLE))

/** Returns the remaining personas. */
export const deletePersona = async (id: string): Promise<Persona[]> =>
  readPersonaList(await raisingCall('人设删除失败', apiDelete(pathOf(id))))

/** Returns the changed persona if the service sends it. */
export async function activatePersona(id: string): Promise<Persona | undefined> {
  const data = asJsonObject(await raisingCall('人设切换失败', apiPost(`${pathOf(id)}/activate`)))
  // Without an object in the answer the switch still counts as done, and the result is undefined.
  return data && readPersona(data)
}

export const fetchAgentPersona = async (agentId: string): Promise<AgentPersona> =>
  readAgentPersona(
    await raisingCall(
      '智能体专属人设获取失败',
      apiGet('/model/getModelSettingWithUser', { query: { model_id: agentId } }),
    ),
  )

export async function saveAgentPersona(agentId: string, persona: AgentPersona): Promise<void> {
  const body = agentPersonaToJson(agentId, persona)
  await setSurely(() => raisingCall('智能体专属人设保存失败', apiPost('/model/editUserModelSetting', { body })))
}

/** Returns the persona as the service has saved it. */
export async function saveArchivePersona(archiveId: string, persona: SavePersona): Promise<SavePersona> {
  const body = { archive_id: archiveId, ...savePersonaToJson(persona) }
  const send = () => raisingCall('档案人设保存失败', apiPost('/chat/archive/persona', { body }))
  const data = asJsonObject(await setSurely(send))
  // After an answer of `null`, for example, the persona that was sent is taken as the saved one.
  return data ? readSavePersona(data) : persona
}
