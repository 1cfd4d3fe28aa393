import { stateHolder } from '@/core/holders'

/** How many letters were sent. Pages with letters load again when this changes. */
export const sentLetters = stateHolder(0)
