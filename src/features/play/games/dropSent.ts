import type { StateHolder } from '@/core/holders'
import { unsavedTexts } from '@/shared/unsavedTexts'

/**
 * A text may have arrived although its answer got lost. Removes such texts from the input, and from the sheets that
 * would restore them, so that the user doesn't send them again.
 */
export function dropSent(sent: readonly (string | undefined)[], input: StateHolder<string>, places: readonly string[]) {
  const isSent = (text = '') => text.trim() !== '' && sent.includes(text.trim())
  if (isSent(input.get())) input.set('')
  for (const place of places) if (isSent(unsavedTexts.read(place))) unsavedTexts.drop(place)
}
