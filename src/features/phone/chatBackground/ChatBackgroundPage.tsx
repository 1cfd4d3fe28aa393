import { type Page, type ScreenProps, usePageHolder } from '@/core/router'
import { announceLateChange } from '@/shared/microChat/lateChanges'
import { type BackgroundRequests, requestsForAgent } from './api'
import { ChatBackgroundEditor } from './ChatBackgroundEditor'

/**
 * The page returns the new background to the chat. If it is closed before the request has ended, the chat is loaded
 * again.
 */
function createRequests(page: Page, agentId: string): BackgroundRequests {
  const { save, clear } = requestsForAgent(agentId)
  async function tellWhenLate<T>(change: Promise<T>): Promise<T> {
    const answer = await change
    if (!page.alive) announceLateChange(agentId)
    return answer
  }
  return { save: (picture) => tellWhenLate(save(picture)), clear: () => tellWhenLate(clear()) }
}

export default function ChatBackgroundPage({ agentId, agentName, backgroundUrl }: ScreenProps<'/dezIVChatBackground'>) {
  const requests = usePageHolder((page) => createRequests(page, agentId))
  return (
    <ChatBackgroundEditor
      name={agentName}
      currentUrl={backgroundUrl}
      clearQuestion="确定清除当前单聊背景吗？"
      requests={requests}
    />
  )
}
