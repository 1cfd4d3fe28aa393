/*
 * Carries out what the user chooses for one conversation, for a chat whose agent was taken down,
 * or for all selected chats. Steps that delete messages, hide a chat or affect a whole selection
 * ask for confirmation first. The work itself is done by the shared `microChatList`, and `run`
 * turns its result into a toast. Since the list allows one action at a time, an action can also
 * end without having been started.
 */
import { delistedAgentName } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { showToast, tellFailure } from '@/ui/feedback'
import { askInDialog } from '@/ui/sheets'
import { AMBER } from './amber'
import type { ConversationEntry } from './conversationEntry'
import { actionFailureText } from './listFailures'
import type { ListPage } from './listPage'
import { microChatList as list } from './microChatList'

export type ConversationAction = 'togglePin' | 'removeFromList' | 'deleteMessages'

/** Tells the user the outcome, also after they have left the list. */
async function run(action: () => Promise<boolean>, done: string): Promise<boolean> {
  // The list resolves to false if another action was still running; nothing was sent then, so the
  // toast asks the user to wait. Errors end here, and callers only see false.
  try {
    const isDone = await action()
    showToast(isDone ? done : '上一步还没有完成，请稍候')
    return isDone
  } catch (error) {
    tellFailure(error, '', () => showToast(actionFailureText(error)))
    return false
  }
}

/**
 * Without a `color` the button is styled as destructive; a given color replaces that style.
 */
async function confirm(title: string, message: string, label: string, testId: string, color?: string) {
  const actions = [
    { label: '取消', value: false, quiet: true },
    { label, value: true, destructive: !color, color, testId },
  ]
  // Closing the dialog without a choice gives no `true`, so it counts as cancelling.
  return (await askInDialog<boolean>({ title, message, actions, barrier: 0.24 })) === true
}

export async function runConversationAction(entry: ConversationEntry, action: ConversationAction): Promise<void> {
  if (!entry.targetId) return showToast('缺少会话标识，无法删除')
  if (action === 'togglePin') {
    // `entry` still has the state from before the tap, so a pinned entry means that it has just
    // been unpinned.
    await run(() => list.togglePin(entry), entry.isPinned ? '已取消置顶' : '会话已置顶')
  } else if (action === 'removeFromList') {
    await run(() => list.remove(entry), '已从消息列表删除')
  } else {
    const text = `确定要删除和「${entry.name}」的所有聊天记录吗？删除后不可恢复。`
    if (await confirm('删除消息', text, '删除', 'conversation-clear-confirm'))
      await run(() => list.clear(entry), '已删除聊天记录')
  }
}

export async function hideDelisted(chat: ConversationRef): Promise<void> {
  const text = `只在这台手机上隐藏与「${delistedAgentName(chat)}」的会话，聊天记录不会删除，仍可在「设置 → 聊天记录导出」里找到。`
  if (!(await confirm('从消息列表隐藏', text, '隐藏', 'delisted-simqq-hide-confirm', 'var(--accent)'))) return
  try {
    // Called without `run`, because hiding resolves to nothing and doesn't depend on the list
    // being busy.
    await list.hideDelisted(chat)
  } catch (error) {
    console.debug('隐藏已下架微聊会话失败：', error)
    tellFailure(error, '隐藏失败，请稍后重试', showToast)
  }
}

/** Removes or clears all selected chats. If that fails, they stay selected. */
export async function runBatchAction(page: ListPage, isDeleting: boolean): Promise<void> {
  // The ids are copied before the dialog opens, so the number it shows is the number acted on,
  // even if the selection changes meanwhile.
  const ids = [...(page.state.get().selected ?? [])]
  // An action may still start while the dialog is open. The list checks again, and `run` then
  // reports that nothing was done.
  if (ids.length === 0 || list.state.get().busy) return
  const isSure = isDeleting
    ? await confirm(
        '批量删除聊天记录',
        `将永久删除已选 ${ids.length} 个单聊的全部聊天记录，删除后不可恢复。`,
        '删除',
        'sim-qq-batch-confirm',
      )
    : await confirm(
        '批量移出消息列表',
        `将已选 ${ids.length} 个单聊从消息列表移出，聊天记录仍会保留。`,
        '移出',
        'sim-qq-batch-confirm',
        AMBER,
      )
  if (!isSure) return
  const isDone = isDeleting
    ? await run(() => list.clearAll(ids), '已批量删除聊天记录')
    : await run(() => list.removeAll(ids), '已批量移出消息列表')
  if (isDone) page.endSelecting()
}
