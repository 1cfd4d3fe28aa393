import { pickText, pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { requireId } from '@/core/requireId'

/** An agent that the user can invite to a game. */
export interface GameFriend {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string | undefined
  readonly signature: string
}

export const readGameFriend = (friend: JsonObject, nameless = '未命名智能体'): GameFriend => ({
  agentId: requireId(friend.modelId ?? friend.model_id),
  name: pickTextOr(friend, ['name'], nameless),
  avatarUrl: pickText(friend, ['avatarUrl', 'avatar_url']),
  signature: pickTextOr(friend, ['signature', 'modelSign']),
})

/** Returns the friends whose name or signature contains the query. */
export function searchFriends<F extends GameFriend>(friends: readonly F[], query: string): readonly F[] {
  const wanted = query.trim().toLowerCase()
  return friends.filter(({ name, signature }) => [name, signature].some((text) => text.toLowerCase().includes(wanted)))
}
