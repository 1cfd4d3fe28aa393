import { stateHolder } from '@/core/holders'

/** Whom the user has blocked last: lists of what everybody makes drop theirs. */
export const newlyBlocked = stateHolder<string | undefined>(undefined)
