import { apiGet, hasCode, raisingCall } from '@/core/api'
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, parseTime, readBool, readObjectList } from '@/core/json'
import { type ConversationKind, readConversationKind } from '../records/kinds'
import type { ConversationRef } from '../records/references'

/** What the two services of ordinary and micro-chats call these lists. */
const PATHS: Readonly<Record<ConversationKind, string>> = {
  ORDINARY: '/message/hidden-conversations',
  DEZIV: '/deziv/chat/hidden-conversations',
}

function pickTime(object: JsonObject, keys: string[]): Date | undefined {
  const milliseconds = pickInt(object, keys)
  if (milliseconds !== undefined) return new Date(milliseconds)
  return parseTime(pickTextOr(object, keys).replace(' ', 'T'))
}

export const parseHiddenConversation = (object: JsonObject, kind: ConversationKind): ConversationRef => ({
  modelId: pickTextOr(object, ['model_id', 'modelId']),
  kind: readConversationKind(object.kind, kind),
  name: pickText(object, ['model_name', 'modelName', 'name']),
  avatarUrl: pickText(object, ['model_avatar_url', 'modelAvatarUrl', 'avatar_url', 'avatarUrl']),
  reason: pickTextOr(object, ['reason'], 'UNAVAILABLE').toUpperCase(),
  startedAt: pickTime(object, ['started_at', 'startedAt']),
  firstMessage: pickText(object, ['first_message', 'firstMessage']),
  lastActive: pickTime(object, ['last_active', 'lastActive']),
  lastMessage: pickText(object, ['last_message', 'lastMessage']),
  canChat: readBool(object.can_chat ?? object.canChat, 'trimmed'),
})

/** The service may not offer such a list at all: that is no failure. */
export type HiddenConversations = readonly ConversationRef[] | 'notSupported' | 'failed'

/** The user's conversations with agents that have been taken down. Never fails. */
export async function loadHiddenConversations(kind: ConversationKind): Promise<HiddenConversations> {
  const query = { page: 0, limit: 300, brief: 1 }
  try {
    const call = apiGet(PATHS[kind], { query, options: { receiveTimeout: 15_000 } })
    const data = asJsonObject(await raisingCall('已下架会话加载失败', call))
    return readObjectList(data?.items, (item) => parseHiddenConversation(item, kind)).filter(
      ({ modelId, canChat }) => modelId !== '' && !canChat,
    )
  } catch (error) {
    if (hasCode(error, 404, 405)) return 'notSupported'
    console.debug('已下架会话加载失败（列表照旧显示）：', error)
    return 'failed'
  }
}

const CURSORS = ['next_before_order', 'nextBeforeOrder', 'next_before_id', 'nextBeforeId']

/** Whether the user has ever talked with the agent there. */
export async function hasHiddenChatHistory(kind: ConversationKind, modelId: string): Promise<boolean> {
  const query = { model_id: modelId, latest: 1, limit: 1 }
  try {
    const call = apiGet(`${PATHS[kind]}/messages`, { query, options: { receiveTimeout: 20_000 } })
    const data = asJsonObject(await raisingCall('聊天记录加载失败', call))
    return pickText(data ?? {}, CURSORS) !== undefined && Array.isArray(data?.items) && data.items.length > 0
  } catch (error) {
    console.debug('探测已下架会话的聊天记录失败：', error)
    return false
  }
}
