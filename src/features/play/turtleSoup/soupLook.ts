/*
 * Keeps the colours, the cover and the messages the same across this game.
 */
import { showToast } from '@/ui/feedback'

export const GREEN = '#58d7c2'
export const AMBER = '#e8c477'
export const CORAL = '#ff806c'
export const GREY = '#a2adab'

export const COVER = 'assets/images/games/turtle_soup_cover.png'

export const say = (text: string) => showToast(text)
