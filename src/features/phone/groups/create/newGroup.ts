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

/** Until its members call it something else. */
export function nameNewGroup(members: readonly MicroChatFriend[]): string {
  const names = members.map(({ name }) => name)
  if (names.length < 2) return names[0] ? `${names[0]}和我的群聊` : '新的群聊'
  return names.slice(0, 3).join('、')
}

/** Also finds friends by what the user calls them. */
export function findMembers(friends: readonly MicroChatFriend[], query: string): readonly MicroChatFriend[] {
  const words = query.trim().toLowerCase()
  if (!words) return friends
  return friends.filter(({ ownName, name, signature, introduction }) =>
    [ownName, name, signature, introduction, '智能体'].some((text) => text.toLowerCase().includes(words)),
  )
}

/** A group whose answer was lost isn't made a second time, not even from a page that was opened anew. */
const creations = perUser(() => createRepeatable<string>())
const remove = removeSurely(deleteGroup)

/** Others are wanted in it now, so it gives way, unless the user has found it elsewhere and talks there. */
async function dropUnused(groupId: string): Promise<string> {
  const messages = readMicroChatMessages(await fetchGroupMessages(groupId))
  if (!messages.some(({ isMine }) => isMine)) await remove(groupId)
  return groupId
}

/** `isChanged`: the same page has asked for a group before, with others in it. */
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
    // made, though the answer doesn't say which it is: then it is looked up
    async () => (await createGroup(name, agentIds)) ?? failUnclear(undefined),
    // an older one may be called the same
    before && findMade,
  )
}

export function createNewGroup(page: Page) {
  const friends = asyncHolder(fetchFriends)
  const chosenIds = stateHolder<readonly string[]>([])
  const query = stateHolder('')
  const creating = stateHolder(false)
  let hasTried = false
  // the lists below would be read before the group is there
  page.onBack(() => !mustWaitForSending(creating.get()))

  /** In the order of the list, whichever was tapped first. */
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
