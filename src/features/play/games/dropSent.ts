import type { StateHolder } from '@/core/holders'
import { unsavedTexts } from '@/shared/unsavedTexts'

/**
 * What the service has although its answer got lost, maybe after the user had left, needn't be sent again: it leaves the
 * input and the sheets in which it waits.
 */
export function dropSent(sent: readonly (string | undefined)[], input: StateHolder<string>, places: readonly string[]) {
  const isSent = (text = '') => text.trim() !== '' && sent.includes(text.trim())
  if (isSent(input.get())) input.set('')
  for (const place of places) if (isSent(unsavedTexts.read(place))) unsavedTexts.drop(place)
}
