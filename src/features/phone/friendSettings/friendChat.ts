import { pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject } from '@/core/json'
import { readChatBackground } from '@/shared/microChat/records/chatBackground'
import { isRomanceActive, type RomanceRelation, readRomanceRelation } from '@/shared/microChat/records/romance'

/** What the user has set for the chat with one friend, and who that is. */
export interface FriendChat {
  readonly ownName: string
  /** What the agent says of itself. */
  readonly introduction: string
  readonly avatarUrl: string | undefined
  /** What the user calls it; empty: by its own name. */
  readonly remark: string
  readonly backgroundUrl: string
  /** What the user wears in this chat alone; none: the picture of the account. */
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

/** As a couple the two may wear something else in their chat. */
export const wornAvatars = ({ romance, avatarUrl, userAvatarUrl }: FriendChat) => {
  const couple = isRomanceActive(romance) ? romance : undefined
  return { agent: couple?.agentAvatarUrl ?? avatarUrl, user: couple?.userAvatarUrl ?? userAvatarUrl }
}

/** Which picture of the user the friend sees. A couple's comes first, whatever is set for this friend alone. */
export function ownPictureOf({ romance, userAvatarUrl }: FriendChat): 'couple' | 'friend' | 'account' {
  if (isRomanceActive(romance) && romance.userAvatarUrl) return 'couple'
  return userAvatarUrl ? 'friend' : 'account'
}
