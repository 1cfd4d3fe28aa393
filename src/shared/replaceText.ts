import type { Page } from '@/core/router'
import { showSnack } from '@/ui/feedback'
import { withReturned } from './talk/returnedWords'

export interface ReplaceableText {
  get(): string
  set(text: string): void
}

/**
 * Replaces or clears what the user has written, after a single tap. The user can put it back while `page` is open.
 * `isReplacement` tells whether the field still contains nothing of the user's own.
 */
export function replaceText(
  field: ReplaceableText,
  text = '',
  page?: Pick<Page, 'onClose'>,
  isReplacement = (now: string) => now === text,
): void {
  const typed = field.get()
  field.set(text)
  if (!typed.trim() || typed === text) return
  const onTap = () => field.set(isReplacement(field.get()) ? typed : withReturned(field.get(), typed))
  const words = text ? '你写的内容已被替换' : '你写的内容已清空'
  showSnack(words, { seconds: 8, action: { label: '放回', onTap }, page })
}
