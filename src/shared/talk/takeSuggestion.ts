import type { Page } from '@/core/router'
import { showSnack } from '@/ui/feedback'
import { withReturned } from './returnedWords'

/** Puts one of the suggestions into a field. If this replaces text that the user has written, they can put it back. */
export function takeSuggestion(
  page: Pick<Page, 'onClose'>,
  field: { get(): string; set(text: string): void },
  suggestions: readonly string[],
  chosen: string,
): void {
  const typed = field.get()
  field.set(chosen)
  if (!typed.trim() || suggestions.includes(typed)) return
  const putBack = () => {
    const now = field.get()
    field.set(now === chosen ? typed : withReturned(now, typed))
  }
  showSnack('你写的内容已被替换', { seconds: 8, action: { label: '放回', onTap: putBack }, page })
}
