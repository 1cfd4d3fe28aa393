import { useState } from 'react'
import type { ScreenProps } from '@/core/router'
import { announceChatLook } from '@/shared/microChat/chatLook'
import { type BackgroundRequests, requestsForAgent } from './api'
import { ChatBackgroundEditor } from './ChatBackgroundEditor'

function createRequests(agentId: string): BackgroundRequests {
  const { save, clear } = requestsForAgent(agentId)
  async function tellAfter<T>(change: Promise<T>): Promise<T> {
    const answer = await change
    announceChatLook(agentId)
    return answer
  }
  return { save: (picture) => tellAfter(save(picture)), clear: () => tellAfter(clear()) }
}

/** The picture behind the chat with one agent. */
export default function ChatBackgroundPage({ agentId, modelName, backgroundUrl }: ScreenProps<'/dezIVChatBackground'>) {
  const [requests] = useState(() => createRequests(agentId))
  return (
    <ChatBackgroundEditor
      name={modelName}
      currentUrl={backgroundUrl}
      clearQuestion="确定清除当前单聊背景吗？"
      requests={requests}
    />
  )
}
