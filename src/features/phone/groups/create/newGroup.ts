import { asyncHolder, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { type Page, router } from '@/core/router'
import { fetchFriends, fetchGroupMessages, fetchGroups } from '@/shared/microChat/api'
import type { MicroChatFriend, MicroChatGroup } from '@/shared/microChat/records/contacts'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { createRepeatable, failUnclear, removeSurely } from '@/shared/outbox'
import { mustWaitForSending, showToast, tellFailure } from '@/ui/feedback'
import { createGroup, deleteGroup } from '../api'
import { MOST_MEMBERS } from '../group'

/** The name of a new group, until the user changes it. */
export function nameNewGroup(members: readonly MicroChatFriend[]): string {
  const names = members.map(({ name }) => name)
  if (names.length < 2) return names[0] ? `${names[0]}和我的群聊` : '新的群聊'
  return names.slice(0, 3).join('、')
}

/** Also searches the names that the user has given to friends. */
export function findMembers(friends: readonly MicroChatFriend[], query: string): readonly MicroChatFriend[] {
  const words = query.trim().toLowerCase()
  if (!words) return friends
  return friends.filter(({ ownName, name, signature, introduction }) =>
    [ownName, name, signature, introduction, '智能体'].some((text) => text.toLowerCase().includes(words)),
  )
}

/** A group whose answer got lost isn't created twice, not even after the page was closed and opened again. */
const creations = perUser(() => createRepeatable<string>())
const remove = removeSurely(deleteGroup)

/**
 * Deletes a group that a lost request has created, because the user has chosen other members since. A group in which
 * the user has already written stays.
 */
async function dropUnused(groupId: string): Promise<string> {
  const messages = readMicroChatMessages(await fetchGroupMessages(groupId))
  if (!messages.some(({ isMine }) => isMine)) await remove(groupId)
  return groupId
}

/** `isChanged` is true if this page has already tried to create a group, perhaps with other members. */
async function makeGroup(name: string, agentIds: readonly string[], isChanged: boolean): Promise<string> {
  const key = JSON.stringify([name, agentIds])
  if (isChanged) await creations.settle(key, dropUnused)
  const before = await fetchGroups().catch(() => undefined)
  const findMade = async () => {
    const isNew = ({ id, name: called, memberCount }: MicroChatGroup) =>
      !before?.some((group) => group.id === id) && called === name && memberCount === agentIds.length
    return (await fetchGroups()).find(isNew)?.id
  }
  return creations.run(
    key,
    // if the answer doesn't contain the id, the new group is looked up
    async () => (await createGroup(name, agentIds)) ?? failUnclear(undefined),
    // without the earlier list, an older group with the same name could be taken for the new one
    before && findMade,
  )
}

export function createNewGroup(page: Page) {
  const friends = asyncHolder(fetchFriends)
  const chosenIds = stateHolder<readonly string[]>([])
  const query = stateHolder('')
  const creating = stateHolder(false)
  let hasTried = false
  // if the user went back now, the lists below would load before the group exists
  page.onBack(() => !mustWaitForSending(creating.get()))

  /** In the order of the list, not of the taps. */
  const chosenOf = (ids: readonly string[]) =>
    (friends.state.get().value ?? []).filter(({ agentId }) => ids.includes(agentId))

  return {
    friends,
    chosenIds,
    chosenOf,
    query,
    creating,
    clear: () => chosenIds.set([]),
    toggle(agentId: string) {
      const ids = chosenIds.get()
      if (ids.includes(agentId)) chosenIds.set(ids.filter((id) => id !== agentId))
      else if (ids.length < MOST_MEMBERS) chosenIds.set([...ids, agentId])
      else showToast(`最多只能选择 ${MOST_MEMBERS} 个智能体`)
    },
    async create(): Promise<void> {
      const members = chosenOf(chosenIds.get())
      if (creating.get()) return
      if (members.length === 0) return showToast('请选择至少 1 个智能体')
      creating.set(true)
      const name = nameNewGroup(members)
      try {
        const groupId = await makeGroup(
          name,
          members.map(({ agentId }) => agentId),
          hasTried,
        )
        showToast('群聊创建成功')
        if (page.isCurrent()) router.replace('/dezIVGroup', { group_id: groupId, group_name: name })
      } catch (error) {
        tellFailure(error, '群聊创建失败', showToast)
      } finally {
        hasTried = true
        creating.set(false)
      }
    },
  }
}

export type NewGroup = ReturnType<typeof createNewGroup>
