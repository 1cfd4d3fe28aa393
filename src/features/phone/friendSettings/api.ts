/*
 * Sends the requests of the friend settings and turns the answers into the records that the rest
 * of the code uses. Each call carries its own failure text. Reads go out directly, while changes
 * are wrapped in helpers from the outbox, which receive a function and so decide themselves when
 * the request is sent. Where the service answers with the saved value, that value is returned, so
 * callers should store the result and not what they sent.
 */
import { ApiException, apiDelete, apiGet, apiPut, askObject, raisingCall } from '@/core/api'
import { pickText } from '@/core/fields'
import { asJsonObject } from '@/core/json'
import { type ProactiveSetting, parseProactiveSetting } from '@/features/talk/companion'
import { findRecord } from '@/shared/microChat/records/findRecord'
import { type RomanceRelation, readRomanceRelation } from '@/shared/microChat/records/romance'
import { failAfterLanding, removeSurely, setSurely } from '@/shared/outbox'
import { type ContentReport, sendPhoneAgentReport } from '@/shared/report/api'
import { type FriendChat, readFriendChat, readRemark, readUserAvatar } from './friendChat'

/**
 * Requests without a body name the agent in the query as `model_id`. Most bodies use `modelId`
 * instead, so the two spellings aren't interchangeable.
 */
const withAgent = (agentId: string) => ({ query: { model_id: agentId } })

export async function fetchFriendChat(agentId: string): Promise<FriendChat> {
  // Both requests run at the same time, and if either fails, the whole chat fails: there is no
  // half-filled result.
  const [agent, chat] = await Promise.all([
    raisingCall('智能体资料加载失败', apiGet('/phone/getQQDetail', withAgent(agentId))),
    raisingCall('聊天设置加载失败', apiGet('/deziv/chat/detail', withAgent(agentId))),
  ])
  return readFriendChat(findRecord(agent), findRecord(chat))
}

/** Returns the saved remark. An empty text removes it. */
export async function saveRemark(agentId: string, remark: string): Promise<string> {
  const body = { modelId: agentId, remarkName: remark }
  const answer = await setSurely(() => askObject('备注保存失败', apiPut('/deziv/chat/remark', { body })))
  // An answer without a remark gives back the text that was sent. After a removal both are empty,
  // so the result is empty too.
  return readRemark(answer) || remark
}

export const deleteMessages = (agentId: string): Promise<unknown> =>
  setSurely(() =>
    failAfterLanding(() => raisingCall('删除聊天记录失败', apiDelete('/deziv/chat/messages', withAgent(agentId)))),
  )

export const deleteFriend = removeSurely((agentId) =>
  raisingCall('删除好友失败', apiDelete('/deziv/chat/friend', withAgent(agentId))),
)

/** Returns the URL of the new avatar. */
export async function saveUserAvatar(agentId: string, avatarUrl: string): Promise<string> {
  const body = { modelId: agentId, avatarUrl }
  const send = () => raisingCall('专属头像保存失败', apiPut('/deziv/chat/user-avatar', { body }))
  // If the answer names no avatar, the address that was sent counts as saved.
  return readUserAvatar(findRecord(await setSurely(send))) ?? avatarUrl
}

export const clearUserAvatar = (agentId: string): Promise<unknown> =>
  setSurely(() => raisingCall('恢复账号头像失败', apiDelete('/deziv/chat/user-avatar', withAgent(agentId))))

export type CoupleAvatars = Pick<RomanceRelation, 'userAvatarUrl' | 'agentAvatarUrl'>

/** Always sets both avatars. Undefined removes one. */
export async function saveCoupleAvatars(agentId: string, avatars: CoupleAvatars): Promise<RomanceRelation> {
  // A missing avatar is sent as null, since a key with an undefined value would be dropped from
  // JSON and the service couldn't tell that it should be removed. A caller that changes one side
  // must therefore pass the other along, or it is cleared.
  const body = { userAvatarUrl: avatars.userAvatarUrl ?? null, agentAvatarUrl: avatars.agentAvatarUrl ?? null }
  // This call names the agent in the query although it has a body.
  const send = () =>
    askObject('情侣头像保存失败', apiPut('/deziv/chat/romance/avatars', { ...withAgent(agentId), body }))
  return readRomanceRelation(await setSurely(send))
}

export async function reportAgent(agentId: string, report: ContentReport): Promise<void> {
  const answer = asJsonObject(await sendPhoneAgentReport(agentId, report))
  // An answer without a report id counts as a failure, even if the request itself went through.
  if (!answer || !pickText(answer, ['reportId', 'report_id'])) throw new ApiException('举报提交失败')
}

export async function fetchProactive(agentId: string): Promise<ProactiveSetting> {
  const call = apiGet('/deziv/proactive/setting', withAgent(agentId))
  return parseProactiveSetting(findRecord(await raisingCall('主动消息设置加载失败', call)))
}

/**
 * The switch and the frequency are saved together, so a caller that changes just one must supply
 * the current value of the other.
 */
export async function saveProactive(
  agentId: string,
  enabled: boolean,
  frequencyCode: string,
): Promise<ProactiveSetting> {
  const body = { modelId: agentId, enabled, frequencyCode }
  const send = () => raisingCall('主动消息设置保存失败', apiPut('/deziv/proactive/setting', { body }))
  return parseProactiveSetting(findRecord(await setSurely(send)))
}
