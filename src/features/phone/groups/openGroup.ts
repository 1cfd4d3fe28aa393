import { type AsyncHolder, asyncHolder, holderFamily, stateHolder } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import { uploadImage } from '@/core/media/upload'
import { perUser } from '@/core/perUser'
import { isGone } from '@/core/refusals'
import { changeConversation } from '@/shared/conversationChanges'
import { conversationKeyOf, forgetSent, groupRoad } from '@/shared/microChat/roads'
import { changeSurely, removeSurely, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteGroup, fetchGroup, inviteMembers, removeMember, updateGroup, updateNickname } from './api'
import { type Group, type GroupMember, readGroup } from './group'

const isEmpty = (fields: JsonObject) => Object.keys(fields).length === 0

/** One group: its chat and its settings show the same, whichever of them has loaded or changed it. */
function createGroupHolder(groupId: string) {
  const conversationKey = conversationKeyOf(groupRoad, groupId)
  const group: AsyncHolder<Group> = asyncHolder(async () =>
    readGroup(await fetchGroup(groupId), group.state.get().value),
  )
  /** One change at a time, also when its page was left and opened again. */
  const busy = stateHolder(false)
  const deleted = stateHolder(false)
  const remove = removeSurely(deleteGroup)
  let isLeaving = false

  function end() {
    if (deleted.get()) return
    forgetSent(conversationKey)
    showToast(isLeaving ? '群聊已删除' : '群聊已解散')
    deleted.set(true)
    openGroups.drop(groupId)
  }
  // deleted elsewhere, or with the friend who left too few in it
  group.state.watch(({ error }) => isGone(error) && end())

  async function run<T>(action: () => Promise<T>, failure: string): Promise<T | undefined> {
    if (busy.get()) return undefined
    busy.set(true)
    try {
      return await action()
    } catch (error) {
      tellFailure(error, failure, showToast)
      return undefined
    } finally {
      busy.set(false)
    }
  }

  /** The group may be another one than is shown: changed elsewhere, or by a try whose answer was lost. */
  function failAndLook(error: unknown): never {
    void group.refresh()
    throw error
  }

  /** True when it was done. */
  async function change(request: () => Promise<JsonObject>, done: string, failure: string): Promise<boolean> {
    const answer = await run(() => request().catch(failAndLook), failure)
    if (!answer) return false
    if (isEmpty(answer)) void group.refresh()
    else group.set((known) => readGroup(answer, known))
    showToast(done)
    return true
  }

  /** After a lost answer: the group, if its members are now as they should be. */
  const findChanged = (isDone: (ids: readonly string[]) => boolean) => async () => {
    const answer = await fetchGroup(groupId)
    return isDone(readGroup(answer).members.map(({ agentId }) => agentId)) && answer
  }

  return {
    ...group,
    busy,
    /** The group is no more: whoever shows it closes. */
    deleted,
    run,
    rename: (groupName: string) =>
      change(() => setSurely(() => updateGroup(groupId, { groupName })), '群聊名称已更新', '群聊名称保存失败'),
    setNickname: (nickname: string) =>
      change(() => setSurely(() => updateNickname(groupId, nickname)), '群昵称已更新', '群昵称保存失败'),
    setAvatar: (picture: File) =>
      change(
        async () => {
          const avatarUrl = await uploadImage(picture, { refusal: '头像上传失败' })
          return setSurely(() => updateGroup(groupId, { avatarUrl }))
        },
        '群头像已更新',
        '群头像更新失败',
      ),
    /** Known from whoever has changed it. */
    setBackground(backgroundUrl: string) {
      const known = group.state.get().value
      if (known) group.set({ ...known, backgroundUrl })
    },
    invite: (agentIds: readonly string[]) =>
      change(
        () =>
          changeSurely(
            () => inviteMembers(groupId, agentIds),
            findChanged((ids) => agentIds.every((id) => ids.includes(id))),
          ),
        '已邀请智能体入群',
        '邀请智能体失败',
      ),
    dismiss: ({ agentId }: GroupMember) =>
      change(
        () =>
          changeSurely(
            () => removeMember(groupId, agentId),
            findChanged((ids) => !ids.includes(agentId)),
          ),
        '已移除智能体',
        '移除智能体失败',
      ),
    async delete(): Promise<void> {
      const isDone = await run(async () => {
        isLeaving = true
        await changeConversation(conversationKey, undefined, () => remove(groupId))
        return true
      }, '删除群聊失败')
      if (isDone) end()
      isLeaving = false
    },
  }
}

/** By id, as long as the user is signed in: a group that opens again shows at once what it was. */
export const openGroups = perUser(() => holderFamily(createGroupHolder))
