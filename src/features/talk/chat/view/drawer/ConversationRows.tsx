import { openChatMemory, openConversationArchives } from '@/features/talk/companion'
import { SettingLinkRow } from '@/ui/SettingRows'
import type { ChatController } from '../../chatState'

interface ConversationRowsProps {
  chat: ChatController
  /** Closes the drawer, if it is still open. */
  onClose: () => void
}

/** Links to the archives of the agent and to the memory of the open conversation. */
export function ConversationRows({ chat, onClose }: ConversationRowsProps) {
  const refreshUsage = () => chat.scheduleContextEstimate(0)
  const openArchives = () =>
    openConversationArchives({
      agentId: chat.agentId,
      page: chat.page,
      onConversationChanged() {
        onClose()
        void chat.loadChat()
      },
      onActivePersonaChanged: refreshUsage,
    })
  return (
    <>
      <SettingLinkRow
        icon="inventory_2_outlined"
        title="对话档案"
        subtitle="开启新对话，旧对话封存可回看"
        onTap={() => void openArchives()}
        testId="chat-archives"
      />
      <SettingLinkRow
        icon="psychology"
        title="记忆与总结"
        subtitle="永久记忆与自动整理设置"
        onTap={() => void openChatMemory(chat.agentId).then(refreshUsage)}
        testId="chat-memory"
      />
    </>
  )
}
