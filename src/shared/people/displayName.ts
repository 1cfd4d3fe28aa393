import { textOf } from '@/core/json'
import { DELETED_USER_NAME, isDeletedUserName } from './deletedUser'

/** The name to show for a person, also for one whose account is gone or who never chose a name. */
export const displayNameOf = (name: unknown, isKnownDeleted = false, nameless = '神秘旅客'): string =>
  isDeletedUserName(name, isKnownDeleted) ? DELETED_USER_NAME : textOf(name).trim() || nameless
