import { stateHolder } from '@/core/holders'

/**
 * The person whom the user has just blocked. Lists with content of all users remove that person's items. This is an
 * object, so that watchers are also called if the same person is blocked again.
 */
export const newlyBlocked = stateHolder<{ readonly userId: string } | undefined>(undefined)
