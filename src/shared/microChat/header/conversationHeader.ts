import { pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject } from '@/core/json'
import { isRomanceActive, type RomanceRelation, readRomanceRelation } from '../records/romance'
import { type ChatSpark, readChatSpark } from '../records/spark'

/** What a chat shows besides its messages. */
export interface ConversationHeader {
  readonly agentName: string
  readonly statusLine: string
  /** The agent's picture in this chat. Couples can have other pictures than elsewhere. */
  readonly agentAvatar: string
  /** The user's picture in this chat. Empty if it is the one of their profile. */
  readonly userAvatar: string
  readonly backgroundUrl: string
  /** What the user says when they poke the agent. */
  readonly pokeText: string
  readonly romance: RomanceRelation
  readonly spark: ChatSpark | undefined
}

export const UNKNOWN_HEADER: ConversationHeader = {
  agentName: '智能体',
  statusLine: 'AI智能体 · 在线',
  agentAvatar: '',
  userAvatar: '',
  backgroundUrl: '',
  pokeText: '',
  romance: readRomanceRelation({}),
  spark: undefined,
}

const REMARK_KEYS = ['remarkName', 'remark_name', 'remark']
const NAME_KEYS = [...REMARK_KEYS, 'model_name', 'modelName', 'name', 'nickname', 'friend_name', 'friendName']
const SIGNATURE_KEYS = ['model_sign', 'modelSign', 'signature', 'sign', 'status']
const INTRODUCTION_KEYS = ['model_introduce', 'modelIntroduce', 'intro', 'introduce', 'description']
const AVATAR_KEYS = ['avatar_url', 'avatarUrl', 'avatar', 'head_url', 'headUrl', 'model_avatar', 'modelAvatar']
const BACKGROUND_KEYS = ['chatBackgroundUrl', 'chat_background_url', 'backgroundUrl', 'background_url']

/** Adds the agent's profile, which is the same for all users. */
export const applyProfile = (header: ConversationHeader, profile: JsonObject): ConversationHeader => ({
  ...header,
  agentName: pickText(profile, NAME_KEYS) ?? header.agentName,
  statusLine: pickText(profile, SIGNATURE_KEYS) ?? pickText(profile, INTRODUCTION_KEYS) ?? UNKNOWN_HEADER.statusLine,
  agentAvatar: pickText(profile, AVATAR_KEYS) ?? header.agentAvatar,
  pokeText: pickTextOr(profile, ['poke_text', 'pokeText']),
})

/** Adds what is special for this user and this agent. */
export function applyChatDetail(header: ConversationHeader, detail: JsonObject): ConversationHeader {
  const romance = readRomanceRelation(asJsonObject(detail.romance) ?? {})
  const couple = isRomanceActive(romance) ? romance : undefined
  const spark = asJsonObject(detail.spark)
  return {
    ...header,
    agentName: pickText(detail, REMARK_KEYS) ?? header.agentName,
    agentAvatar: couple?.agentAvatarUrl ?? header.agentAvatar,
    userAvatar: couple?.userAvatarUrl ?? pickTextOr(detail, ['userAvatarUrl', 'user_avatar_url']),
    backgroundUrl: pickTextOr(detail, BACKGROUND_KEYS),
    romance,
    spark: spark && readChatSpark(spark),
  }
}
