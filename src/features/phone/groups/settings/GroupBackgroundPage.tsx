import { useState } from 'react'
import type { ScreenProps } from '@/core/router'
import { type BackgroundRequests, ChatBackgroundEditor, requestsForGroup } from '@/features/phone/chatBackground'
import { openGroups } from '../openGroup'

/** Also updates the open chat, even if this page is closed before the request has ended. */
function createRequests(groupId: string): BackgroundRequests {
  const { save, clear } = requestsForGroup(groupId)
  const { setBackground } = openGroups.of(groupId)
  return {
    async save(picture) {
      const address = await save(picture)
      setBackground(address)
      return address
    },
    async clear() {
      await clear()
      setBackground('')
    },
  }
}

export default function GroupBackgroundPage(props: ScreenProps<'/dezIVGroupChatBackground'>) {
  const { groupId, groupName, backgroundUrl } = props
  const [requests] = useState(() => createRequests(groupId))
  return (
    <ChatBackgroundEditor
      name={groupName}
      currentUrl={backgroundUrl}
      clearQuestion="确定清除当前群聊背景吗？"
      requests={requests}
    />
  )
}
