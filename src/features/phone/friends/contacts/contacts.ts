import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { fetchFriends, fetchGroups } from '@/shared/microChat/api'
import type { MicroChatFriend, MicroChatGroup } from '@/shared/microChat/records/contacts'

export interface Contacts {
  readonly friends: readonly MicroChatFriend[]
  readonly groups: readonly MicroChatGroup[]
}

/** Outlives the page, because each change between the messenger's tabs closes and opens it. */
export const contacts = perUser(() =>
  asyncHolder<Contacts>(async () => {
    const [friends, groups] = await Promise.all([fetchFriends(), fetchGroups()])
    return { friends: friends.filter(({ isReachable }) => isReachable), groups }
  }),
)

/** Finds the contacts whose texts contain every word, in any order. */
export function searchContacts({ friends, groups }: Contacts, query: string): Contacts {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean)
  const matches = (...texts: string[]) => {
    const all = texts.join(' ').toLowerCase()
    return words.every((word) => all.includes(word))
  }
  return {
    friends: friends.filter(({ name, ownName, introduction, signature, agentId }) =>
      matches(name, introduction, agentId, ownName, signature),
    ),
    groups: groups.filter(({ name, subtitle, id }) => matches(name, subtitle, id)),
  }
}
