import { ApiException } from '@/core/api'
import { setSurely } from '@/shared/outbox'
import { showToast } from '@/ui/feedback'
import type { Conversation } from './conversation'
import { editMessageInDialog } from './MessageEditDialog'
import type { MicroChatMessage } from './records/message'

/**
 * Lets the user change the text of a message. The new text is visible at once, and removed again if the service refuses
 * it.
 */
export async function editMessage(
  { state, revise }: Pick<Conversation, 'state' | 'revise'>,
  { id, content }: MicroChatMessage,
  save: (text: string) => Promise<void>,
): Promise<void> {
  const put = (from: string, to: string) =>
    revise(id, (message) => (message.content === from ? { ...message, content: to } : message))
  const saved = await editMessageInDialog({
    place: `message ${id}`,
    initialText: content,
    async onSave(text) {
      if (!state.get().messages.some((message) => message.id === id))
        throw new ApiException('消息已不存在，请刷新后重试')
      put(content, text)
      try {
        await setSurely(() => save(text))
      } catch (error) {
        put(text, content)
        throw error
      }
      // the messages may have been loaded with the old text meanwhile
      put(content, text)
    },
  })
  if (saved !== undefined) showToast('已修改')
}
