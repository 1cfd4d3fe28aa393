import { textOf } from '@/core/json'

/** The service's name for people who have deleted their account. They have no page. */
export const DELETED_USER_NAME = '已注销用户'

export const isDeletedUserName = (name: unknown, isKnownDeleted = false): boolean =>
  isKnownDeleted || textOf(name).trim() === DELETED_USER_NAME
