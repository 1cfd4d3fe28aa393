import { stateHolder } from '@/core/holders'

/**
 * Whom the user has blocked last: lists of what everybody makes drop theirs. Each time in an object of its own: somebody
 * who was unblocked can be blocked again.
 */
export const newlyBlocked = stateHolder<{ readonly userId: string } | undefined>(undefined)
