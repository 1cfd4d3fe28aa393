import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { actOnMessage } from '../messageActions'
import type { MicroChat } from '../microChat'
import { pictureToShow } from '../sentPictures'
import { openTransfer } from '../transfers'
import { chooseMessageAction } from './MessageActionSheet'

/** Called after a tap on a message. */
export function openMessage(chat: MicroChat, message: MicroChatMessage) {
  const { id, messageType, image } = message
  if (messageType === 'IMAGE' && image?.imageUrl) openImageViewer([pictureToShow(image.imageUrl)])
  if (messageType === 'VOICE') void chat.voice.toggle(id)
  if (messageType.startsWith('TRANSFER')) void openTransfer(chat, message)
}

/** Called after a long press on a message. It shows the text of a voice message, and a menu for all others. */
export async function openMessageMenu(chat: MicroChat, message: MicroChatMessage) {
  if (message.messageType === 'VOICE') return chat.toggleVoiceText(message.id)
  const action = await chooseMessageAction(message)
  if (action && chat.page.alive) await actOnMessage(action, chat, message)
}
