import { showToast, tellFailure } from '@/ui/feedback'

/** Over the sheet, in the middle: what came of it also counts when the sheet is closed by then. */
export const showMemoryToast = (text: string) => showToast(text, { place: 'centre' })

export const tellMemoryFailure = (error: unknown, fallback: string) =>
  tellFailure(error, fallback, (text) => showToast(text, { place: 'centre', color: 'var(--error)' }))
