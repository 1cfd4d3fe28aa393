import { textOf } from '@/core/json'

/** The service gives this name to everybody whose account is gone: they have no page to open. */
export const DELETED_USER_NAME = '已注销用户'

export const isDeletedUserName = (name: unknown, isKnownDeleted = false): boolean =>
  isKnownDeleted || textOf(name).trim() === DELETED_USER_NAME
