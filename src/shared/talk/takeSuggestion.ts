import type { Page } from '@/core/router'
import { type ReplaceableText, replaceText } from '../replaceText'

/**
 * Puts one of the suggestions into a field, or clears it. If this replaces text that the user has written, they can put
 * it back, also after they have tried several suggestions.
 */
export function takeSuggestion(
  page: Pick<Page, 'onClose'>,
  field: ReplaceableText,
  suggestions: readonly string[],
  chosen: string,
): void {
  const isSuggestion = (text: string) => suggestions.includes(text)
  if (isSuggestion(field.get())) field.set(chosen)
  else replaceText(field, chosen, page, isSuggestion)
}
