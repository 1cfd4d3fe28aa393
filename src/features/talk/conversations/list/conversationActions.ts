/*
 * Holds the dialogs and messages around pinning and deleting, shared by the kinds of conversation
 * rows. The menu just returns the user's choice, and the caller then starts the matching function.
 * Failures end here as short messages in the middle of the screen.
 */
import { haptic } from '@/platform/phone'
import { showToast, tellFailure } from '@/ui/feedback'
import { askInDialog, type SheetAction, showActionSheet } from '@/ui/sheets'
import type { ConversationItem } from './conversation'
import type { ConversationList, DeletionEnd } from './conversationList'

export type ConversationAction = 'togglePin' | 'delete'

const showInTheMiddle = (text: string) => showToast(text, { place: 'centre' })

/** Lets the user pin or delete a conversation. Without `pinned`, it can only be deleted. */
export function showConversationActions(title: string, pinned?: boolean): Promise<ConversationAction | undefined> {
  const pin: SheetAction<ConversationAction> = {
    label: pinned ? '取消置顶' : '置顶会话',
    value: 'togglePin',
    icon: pinned ? 'push_pin_outlined' : 'push_pin',
    testId: 'chat-row-action-pin',
  }
  const remove: SheetAction<ConversationAction> = {
    label: '删除会话',
    value: 'delete',
    icon: 'delete_outline',
    destructive: true,
    testId: 'chat-row-action-delete',
  }
  // Tests for undefined and not for a falsy value: `pinned` being false still offers the pin.
  return showActionSheet({
    title,
    actions: pinned === undefined ? [remove] : [pin, remove],
    cancelTestId: 'chat-row-action-cancel',
  })
}

/** Asks the user, deletes the conversation, and tells them if that fails. */
export async function confirmAndDelete(
  name: string,
  remove: () => Promise<DeletionEnd | undefined>,
  consequence = '聊天记录将无法恢复。\n封存的档案也会一起删除。',
): Promise<void> {
  const isSure = await askInDialog<boolean>({
    icon: 'delete_outline',
    iconColor: 'var(--error)',
    title: '删除会话',
    message: `确定要删除与「${name}」的对话吗？\n${consequence}`,
    actions: [
      { label: '取消', value: false, quiet: true, testId: 'chat-delete-cancel' },
      { label: '删除', value: true, destructive: true, testId: 'chat-delete-confirm' },
    ],
  })
  // Covers the cancel button, which gives false, and a dialog that ends without an answer.
  if (!isSure) return
  haptic('medium')
  // The result is a value, not an exception. 'deleted' needs no message because the row closes,
  // and undefined means that a deletion of this conversation was already running. 'unknown' gets
  // its own text, since the conversation may be gone.
  const end = await remove()
  if (end === 'failed') showInTheMiddle('删除失败，请稍后重试')
  if (end === 'unknown') showInTheMiddle('没有收到结果，请刷新后确认')
}

export async function togglePin(list: ConversationList, item: ConversationItem): Promise<void> {
  haptic('medium')
  // The list has already put the row back when the error arrives, so telling the user is all that
  // remains.
  try {
    await list.togglePin(item)
  } catch (error) {
    tellFailure(error, '操作失败，请稍后重试', showInTheMiddle)
  }
}
