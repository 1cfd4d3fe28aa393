import { type Page, router } from '@/core/router'
import { changeText } from '@/shared/changeText'
import { showToast, tellFailure } from '@/ui/feedback'
import { cropImage } from '@/ui/media/cropImage'
import { pickImage } from '@/ui/media/pickImage'
import { confirmInDialog } from '@/ui/sheets'
import { fetchInvitableAgents } from '../api'
import { type GroupMember, LEAST_MEMBERS, MOST_MEMBERS } from '../group'
import { openGroups } from '../openGroup'
import { chooseInvited } from './inviteSheet'

const confirm = (title: string, message: string, yes: string): Promise<boolean> =>
  confirmInDialog({ title, message, yes, destructive: true, yesTestId: 'group-confirm' })

export function createGroupSettings(page: Page, groupId: string, givenName: string) {
  const group = openGroups.of(groupId)
  const now = () => group.state.get().value
  const membersNow = () => now()?.members ?? []
  page.onClose(group.deleted.watch(() => page.close()))
  /** If this fails, the known data stays visible, and the user is told. */
  async function refresh(): Promise<void> {
    await group.refresh()
    const { error, value } = group.state.get()
    if (error && value) tellFailure(error, '群聊设置加载失败', showToast)
  }
  void refresh()

  return {
    group,
    refresh,
    async changeAvatar(): Promise<void> {
      try {
        const picked = await pickImage('gallery', { quality: 88 })
        if (!picked || !page.alive) return
        const limits = { maxWidth: 800, maxHeight: 800, quality: 90 }
        const picture = await cropImage(picked, { title: '裁剪群头像', ratios: [1], ...limits })
        if (picture) await group.setAvatar(picture)
      } catch (error) {
        tellFailure(error, '群头像更新失败', showToast)
      }
    },
    rename: () =>
      changeText({
        title: '群聊名称',
        hint: '输入群聊名称',
        maxLength: 40,
        current: now()?.name || givenName,
        place: `group name ${groupId}`,
        save: group.rename,
      }),
    changeNickname: () =>
      changeText({
        title: '我的群昵称',
        hint: '输入你的群昵称',
        maxLength: 30,
        current: now()?.nickname ?? '',
        place: `group nickname ${groupId}`,
        save: group.setNickname,
      }),
    async openBackground(): Promise<void> {
      const { name = '', backgroundUrl } = now() ?? {}
      const place = { group_id: groupId, group_name: name || givenName, chat_background_url: backgroundUrl }
      await router.push('/dezIVGroupChatBackground', place)
    },
    async invite(): Promise<void> {
      const places = MOST_MEMBERS - membersNow().length
      if (places < 1) return showToast(`群聊最多支持 ${MOST_MEMBERS} 个智能体`)
      const agents = await group.run(() => fetchInvitableAgents(groupId), '加载可邀请智能体失败')
      if (!agents || !page.isCurrent()) return
      if (agents.length === 0) return showToast('暂无可邀请的智能体')
      const chosen = await chooseInvited(agents, places)
      if (chosen?.length) await group.invite(chosen)
    },
    async dismiss(member: GroupMember): Promise<void> {
      if (membersNow().length <= LEAST_MEMBERS) return showToast(`群聊至少需要保留 ${LEAST_MEMBERS} 个智能体`)
      if (await confirm('移除智能体', `确定将「${member.name}」移出群聊吗？`, '移除')) await group.dismiss(member)
    },
    async delete(): Promise<void> {
      const warning = '群聊、群成员关系和全部聊天记录都会被永久删除，且无法恢复。'
      if (await confirm('删除群聊', warning, '删除')) await group.delete()
    },
  }
}

export type GroupSettings = ReturnType<typeof createGroupSettings>
