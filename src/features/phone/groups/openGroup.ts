import { type AsyncHolder, asyncHolder, holderFamily, stateHolder } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import { uploadImage } from '@/core/media/upload'
import { perUser } from '@/core/perUser'
import { isGone } from '@/core/refusals'
import { changeConversation } from '@/shared/conversationChanges'
import { announceLateChange } from '@/shared/microChat/lateChanges'
import { conversationKeyOf, forgetSent, groupRoad } from '@/shared/microChat/roads'
import { changeSurely, removeSurely, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteGroup, fetchGroup, inviteMembers, removeMember, updateGroup, updateNickname } from './api'
import { type Group, type GroupMember, readGroup } from './group'

const isEmpty = (fields: JsonObject) => Object.keys(fields).length === 0

/** The state of one group, which its chat and its settings share. */
function createGroupHolder(groupId: string) {
  const conversationKey = conversationKeyOf(groupRoad, groupId)
  const group: AsyncHolder<Group> = asyncHolder(async () =>
    readGroup(await fetchGroup(groupId), group.state.get().value),
  )
  /** Only one change can run at a time, even if the page is closed and opened again. */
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
  // deleted on another device, or because too few members were left after the end of a friendship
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

  /**
   * After a failure the group may differ from what is shown: it was changed elsewhere, or by a request whose answer got
   * lost.
   */
  function failAndLook(error: unknown): never {
    void group.refresh()
    throw error
  }

  /** Returns true if the change was made. */
  async function change(request: () => Promise<JsonObject>, done: string, failure: string): Promise<boolean> {
    const answer = await run(() => request().catch(failAndLook), failure)
    if (!answer) return false
    if (isEmpty(answer)) void group.refresh()
    else group.set((known) => readGroup(answer, known))
    // the user may already be back in the list of chats
    announceLateChange(groupId)
    showToast(done)
    return true
  }

  /** For `changeSurely`: returns the group if its members have changed as requested. */
  const findChanged = (isDone: (ids: readonly string[]) => boolean) => async () => {
    const answer = await fetchGroup(groupId)
    return isDone(readGroup(answer).members.map(({ agentId }) => agentId)) && answer
  }

  return {
    ...group,
    busy,
    /** True when the group no longer exists. Its pages then close. */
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
    /** Call this when the background was saved. */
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

/** One for each group id, kept while the user is signed in, so that a group that is opened again is shown at once. */
export const openGroups = perUser(() => holderFamily(createGroupHolder))
