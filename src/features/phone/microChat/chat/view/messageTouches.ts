import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { messageSummaryText } from '@/shared/microChat/records/messageKinds'
import { isServerMessageId, reportMessage } from '@/shared/report/messageReport'
import { copyMessage } from '@/shared/talk/copyMessage'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { showActionSheet } from '@/ui/sheets'
import type { MicroChat } from '../microChat'

/** A tap on a message. */
export function openMessage(chat: MicroChat, { id, messageType, image }: MicroChatMessage) {
  if (messageType === 'IMAGE' && image?.imageUrl) openImageViewer([image.imageUrl])
  if (messageType === 'VOICE') chat.toggleVoiceText(id)
}

/** A finger that rests on it. */
export async function openMessageMenu(chat: MicroChat, message: MicroChatMessage) {
  const { id, isMine } = message
  const action = await showActionSheet({
    actions: [
      { label: '复制', icon: 'content_copy', value: 'copy' },
      ...(!isMine && isServerMessageId(id)
        ? [{ label: '举报', icon: 'flag', value: 'report', destructive: true } as const]
        : []),
    ],
  })
  if (action === 'copy') await copyMessage(messageSummaryText(message), { isAi: !isMine })
  if (action === 'report') {
    const { agentName } = chat.header.get()
    await reportMessage({ messageId: id, agentId: chat.agentId, agentName, scene: 'SIM_SINGLE' })
  }
}
