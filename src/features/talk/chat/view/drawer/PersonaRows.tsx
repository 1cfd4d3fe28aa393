import { usePage } from '@/core/router'
import { openConversationConstraint } from '@/features/talk/companion'
import { chooseAgentForPersona, editArchivePersona, openPersonaPicker } from '@/features/talk/personas'
import { SettingLinkRow } from '@/ui/SettingRows'
import type { ChatController } from '../../chatState'

/** Links to the user's personas for this agent. They are part of the context, so each change renews the estimate. */
export function PersonaRows({ chat }: { chat: ChatController }) {
  const page = usePage()
  const refreshUsage = () => chat.scheduleContextEstimate(0)
  const openOwnPersona = async () => {
    const { agentName, avatarUrl } = chat.agent.get()
    await chooseAgentForPersona([{ agentId: chat.agentId, name: agentName, avatarUrl }])
    refreshUsage()
  }
  const openArchivePersona = async () => {
    if (await editArchivePersona(page, chat.agentId)) refreshUsage()
  }
  return (
    <>
      <SettingLinkRow
        icon="inventory_2_outlined"
        title="当前档案人设"
        subtitle="每个对话档案可以单独设置，优先于专属 / 全局人设"
        onTap={() => void openArchivePersona()}
      />
      <SettingLinkRow
        icon="badge"
        title="当前智能体专属人设"
        subtitle="单独编辑，并选择使用专属或全局人设"
        onTap={() => void openOwnPersona()}
      />
      <SettingLinkRow
        icon="person_outline"
        title="选择全局人设"
        subtitle="切换全局模式下使用的人设"
        onTap={() => void openPersonaPicker('普通聊天').then(refreshUsage)}
      />
      <SettingLinkRow
        icon="tips_and_updates"
        title="对话约束"
        subtitle="语气、边界与互动偏好"
        onTap={() => void openConversationConstraint(chat.agentId).then(refreshUsage)}
        testId="chat-constraint"
      />
    </>
  )
}
