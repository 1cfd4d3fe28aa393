/*
 * Loads and saves two settings of an agent over HTTP. Reads are awaited directly, while both saves
 * are handed to setSurely as a function, so it decides when the request is made. Saves pass their
 * answer through the same parser as the matching read, so a caller can replace what it holds with
 * the result.
 */
import { apiGet, apiPut, raisingCall } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { setSurely } from '@/shared/outbox'
import { type CompanionScope, type CompanionSetting, parseCompanionSetting } from './companionSetting'
import { type ProactiveSetting, parseProactiveSetting } from './proactiveSetting'

export async function fetchCompanionSetting(agentId: string, scope: CompanionScope): Promise<CompanionSetting> {
  const query = { scope, model_id: agentId }
  return parseCompanionSetting(await raisingCall('设置加载失败', apiGet('/chat/companion/setting', { query })))
}

/** Sends only the changed fields. Returns the whole setting. */
export async function saveCompanionSetting(
  agentId: string,
  scope: CompanionScope,
  changes: JsonObject,
): Promise<CompanionSetting> {
  // `scope` and `model_id` follow the spread, so keys of the same name in `changes` can't redirect
  // the save. { real_time: true } becomes { real_time: true, scope: 'ORDINARY', model_id: '10001'
  // }.
  const body = { ...changes, scope, model_id: agentId }
  const send = () => raisingCall('设置保存失败', apiPut('/chat/companion/setting', { body }))
  return parseCompanionSetting(await setSurely(send))
}

export async function fetchProactiveSetting(agentId: string): Promise<ProactiveSetting> {
  const call = apiGet('/chat/proactive/setting', { query: { model_id: agentId } })
  return parseProactiveSetting(await raisingCall('主动消息设置加载失败', call))
}

export async function saveProactiveSetting(
  agentId: string,
  enabled: boolean,
  frequencyCode: string,
): Promise<ProactiveSetting> {
  const body = { model_id: agentId, enabled, frequency_code: frequencyCode }
  const send = () => raisingCall('主动消息设置保存失败', apiPut('/chat/proactive/setting', { body }))
  return parseProactiveSetting(await setSurely(send))
}
