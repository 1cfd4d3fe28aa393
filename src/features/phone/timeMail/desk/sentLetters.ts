import { stateHolder } from '@/core/holders'

/** How many letters have left the desk: whoever shows letters looks again when another one has. */
export const sentLetters = stateHolder(0)
