/*
 * Turns the service's records of chats with delisted agents into `ConversationRef`s, and supplies
 * the texts by which lists show and search them. Parsing leaves a missing name or message
 * undefined; the placeholders are filled in only when a text is asked for.
 */
import { pickText, pickTextOr, pickTime } from '@/core/fields'
import { type JsonObject, readBool } from '@/core/json'
import { readCardPreview } from '../messageText/cardText'
import { type ConversationKind, readConversationKind } from '../records/kinds'
import type { ConversationRef } from '../records/references'

function readPreview(object: JsonObject, names: readonly string[]): string | undefined {
  const text = pickText(object, names)
  return text && readCardPreview(text)
}

/**
 * A record without an agent id gets an empty one, by which `fetchPage` then drops it.
 */
export const parseHiddenConversation = (object: JsonObject, kind: ConversationKind): ConversationRef => ({
  agentId: pickTextOr(object, ['model_id', 'modelId']),
  kind: readConversationKind(object.kind, kind),
  name: pickText(object, ['model_name', 'modelName', 'name']),
  avatarUrl: pickText(object, ['model_avatar_url', 'modelAvatarUrl', 'avatar_url', 'avatarUrl']),
  reason: pickTextOr(object, ['reason'], 'UNAVAILABLE').toUpperCase(),
  startedAt: pickTime(object, ['started_at', 'startedAt']),
  firstMessage: readPreview(object, ['first_message', 'firstMessage']),
  lastActive: pickTime(object, ['last_active', 'lastActive']),
  lastMessage: readPreview(object, ['last_message', 'lastMessage']),
  canChat: readBool(object.can_chat ?? object.canChat, 'trimmed'),
})

/** For a conversation of which only the agent's id is known. */
export const unknownDelistedChat = (agentId: string, kind: ConversationKind): ConversationRef => ({
  agentId: agentId.trim(),
  kind,
  reason: '',
  canChat: false,
})

/**
 * `||` rather than `??`, so that a blank name gets the placeholder, too.
 */
export const delistedAgentName = ({ name }: Pick<ConversationRef, 'name'>): string => name?.trim() || '已删除的智能体'

/**
 * Line breaks and runs of spaces become one space, so the preview fits on a single line of text.
 */
export const delistedPreviewText = ({ lastMessage = '' }: ConversationRef): string =>
  lastMessage.replace(/\s+/g, ' ').trim() || '仅可查看聊天记录'

/** Searches the name and the last message. */
export function delistedMatchesQuery(chat: ConversationRef, query: string): boolean {
  // A blank query becomes empty text, which every chat contains, so the whole list matches.
  // Nameless chats are found by their placeholder name.
  const wanted = query.trim().toLowerCase()
  return [delistedAgentName(chat), chat.lastMessage ?? ''].some((text) => text.toLowerCase().includes(wanted))
}
