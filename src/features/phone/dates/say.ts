import { showToast } from '@/ui/feedback'

/** All messages about dates are shown in the centre of the screen. */
export const sayAtCentre = (text: string): void => showToast(text, { place: 'centre' })
