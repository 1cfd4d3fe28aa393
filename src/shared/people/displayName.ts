import { textOf } from '@/core/json'
import { DELETED_USER_NAME, isDeletedUserName } from './deletedUser'

/** The name to show for a person, even if they have deleted their account or never chosen a name. */
export const displayNameOf = (name: unknown, isKnownDeleted = false, nameless = '神秘旅客'): string =>
  isDeletedUserName(name, isKnownDeleted) ? DELETED_USER_NAME : textOf(name).trim() || nameless
