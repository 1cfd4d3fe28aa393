import type { ScreenProps } from '@/core/router'
import { requestsForAgent } from './api'
import { ChatBackgroundEditor } from './ChatBackgroundEditor'

/** The picture behind the chat with one agent. */
export default function ChatBackgroundPage({ agentId, modelName, backgroundUrl }: ScreenProps<'/dezIVChatBackground'>) {
  return (
    <ChatBackgroundEditor
      name={modelName}
      currentUrl={backgroundUrl}
      clearQuestion="确定清除当前单聊背景吗？"
      requests={requestsForAgent(agentId)}
    />
  )
}
