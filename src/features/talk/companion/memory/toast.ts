import { showToast, tellFailure } from '@/ui/feedback'

/** In the middle, so that it is visible above the sheet and after the sheet was closed. */
export const showMemoryToast = (text: string) => showToast(text, { place: 'centre' })

export const tellMemoryFailure = (error: unknown, fallback: string) =>
  tellFailure(error, fallback, (text) => showToast(text, { place: 'centre', color: 'var(--error)' }))
