import type { Watchable } from '@/core/holders'
import { isServerMessageId } from '@/shared/report/messageReport'
import { copyMessage } from '@/shared/talk/copyMessage'
import type { ReadAloudState } from '../readAloud'
import type { ChatMessage } from '../records/message'
import { isFinishedReply } from '../timeline'
import type { BubbleMenuEntry } from './BubbleMenu'

const isMessageReportable = ({ role, typing, kind, id }: ChatMessage): boolean =>
  role === 'ai' && !typing && kind === 'text' && isServerMessageId(id)

export interface MessageActions {
  rewind?(message: ChatMessage): void
  report(message: ChatMessage): void
  /** For failed messages. */
  sendAgain(message: ChatMessage): void
  takeBack(message: ChatMessage): void
  /** Undefined if the agent has no voice. */
  readonly voice?: {
    readonly readingAloud: Watchable<ReadAloudState>
    readAloud(message: ChatMessage): unknown
  }
}

export function menuEntriesFor(
  message: ChatMessage,
  { rewind, report, takeBack }: MessageActions,
): readonly BubbleMenuEntry[] {
  const copy = () => void copyMessage(message.content, { isAi: message.role === 'ai', done: '复制成功！' })
  const entries: BubbleMenuEntry[] = [{ icon: 'content_copy', label: '复制', onTap: copy }]
  if (message.isUnsent) entries.push({ icon: 'edit', label: '放回输入框', onTap: () => takeBack(message) })
  if (rewind && isFinishedReply(message))
    entries.push({ icon: 'history', label: '回溯', destructive: true, onTap: () => rewind(message) })
  if (isMessageReportable(message))
    entries.push({ icon: 'flag', label: '举报', testId: 'chat-bubble-menu-report', onTap: () => report(message) })
  return entries
}
