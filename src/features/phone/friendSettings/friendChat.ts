import { pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject } from '@/core/json'
import { readChatBackground } from '@/shared/microChat/records/chatBackground'
import { isRomanceActive, type RomanceRelation, readRomanceRelation } from '@/shared/microChat/records/romance'

/** The agent, and the user's settings for the chat with it. */
export interface FriendChat {
  readonly ownName: string
  /** The agent's signature, or else its description. */
  readonly introduction: string
  readonly avatarUrl: string | undefined
  /** The user's own name for the agent, or empty. */
  readonly remark: string
  readonly backgroundUrl: string
  /** The user's avatar in this chat only. Undefined means the account's avatar. */
  readonly userAvatarUrl: string | undefined
  readonly romance: RomanceRelation
}

export const readRemark = (fields: JsonObject): string => pickTextOr(fields, ['remarkName', 'remark_name', 'remark'])
export const readUserAvatar = (fields: JsonObject): string | undefined =>
  pickText(fields, ['userAvatarUrl', 'user_avatar_url'])

const SIGNATURE_KEYS = ['model_sign', 'modelSign', 'signature', 'sign']
const INTRODUCTION_KEYS = ['model_introduce', 'modelIntroduce', 'description', 'intro']

export const readFriendChat = (agent: JsonObject, chat: JsonObject): FriendChat => ({
  ownName: pickTextOr(agent, ['model_name', 'modelName', 'name'], '智能体'),
  introduction: pickTextOr(agent, [...SIGNATURE_KEYS, ...INTRODUCTION_KEYS], 'AI智能体'),
  avatarUrl: pickText(agent, ['avatar_url', 'avatarUrl', 'avatar']),
  remark: readRemark(chat),
  backgroundUrl: readChatBackground(chat),
  userAvatarUrl: readUserAvatar(chat),
  romance: readRomanceRelation(asJsonObject(chat.romance) ?? {}),
})

export const nameOf = ({ remark, ownName }: FriendChat): string => remark || ownName

/** The avatars that are shown in this chat. Those of a couple come first. */
export const wornAvatars = ({ romance, avatarUrl, userAvatarUrl }: FriendChat) => {
  const couple = isRomanceActive(romance) ? romance : undefined
  return { agent: couple?.agentAvatarUrl ?? avatarUrl, user: couple?.userAvatarUrl ?? userAvatarUrl }
}

/** Which avatar of the user is shown in this chat. That of a couple comes first. */
export function ownPictureOf({ romance, userAvatarUrl }: FriendChat): 'couple' | 'friend' | 'account' {
  if (isRomanceActive(romance) && romance.userAvatarUrl) return 'couple'
  return userAvatarUrl ? 'friend' : 'account'
}
