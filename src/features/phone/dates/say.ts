import { showToast } from '@/ui/feedback'

/** How everything about dates is told. */
export const sayAtCentre = (text: string): void => showToast(text, { place: 'centre' })
