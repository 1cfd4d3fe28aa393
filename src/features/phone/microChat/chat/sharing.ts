import { textOf } from '@/core/json'
import { router } from '@/core/router'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { isSelectable } from '@/shared/microChat/records/messageKinds'
import { messageSummaryText } from '@/shared/microChat/records/messageWords'
import { hasMessageContent, type SharedMessage } from '@/shared/records/sharedMessage'
import type { MicroChat } from './microChat'

interface Faces {
  readonly agentName: string
  readonly agentAvatar: string
  readonly userAvatar: string
}

const shareMessage = (message: MicroChatMessage, { agentName, agentAvatar, userAvatar }: Faces): SharedMessage => ({
  id: message.id,
  senderType: message.isMine ? 'USER' : 'AGENT',
  senderName: message.isMine ? '我' : (message.senderName ?? agentName),
  senderAvatarUrl: message.isMine ? userAvatar : (message.senderAvatarUrl ?? agentAvatar),
  content: messageSummaryText(message),
  messageType: message.messageType,
  createTime: textOf(message.createTime),
})

/** Opens the agent's comments with the selected messages, so that the user can share them there. */
export async function shareChosen({ agentId, conversation, selection, header }: MicroChat, userAvatar: string) {
  const { agentName, agentAvatar, backgroundUrl } = header.get()
  const shared = conversation.state
    .get()
    .messages.filter((message) => selection.ids.get().has(message.id) && isSelectable(message))
    .map((message) => shareMessage(message, { agentName, agentAvatar, userAvatar }))
    .filter(hasMessageContent)
  if (shared.length === 0) return
  selection.clear()
  await router.push('/agentComment', {
    model_id: agentId,
    profile_type: 'deziv',
    shared_messages: shared,
    share_background_url: backgroundUrl,
  })
}
