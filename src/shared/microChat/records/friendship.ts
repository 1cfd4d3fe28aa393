import { isAbsent, type JsonObject, parseWhole, textOf } from '@/core/json'

const WORDS: Readonly<Record<string, boolean>> = { 1: true, true: true, yes: true, 0: false, false: false, no: false }

/** Returns the first value that means yes or no in any notation. Undefined if there is none. */
export function readFlag(fields: JsonObject, keys: readonly string[]): boolean | undefined {
  for (const key of keys) {
    const value = fields[key]
    if (isAbsent(value)) continue
    if (typeof value === 'number') return value === 1
    const said = WORDS[textOf(value).trim().toLowerCase()]
    if (said !== undefined) return said
  }
  return undefined
}

const AUDIT_KEYS = ['pre_status', 'preStatus', 'audit_status', 'auditStatus']

/** 1 if the agent was approved, so that all users can see it. */
export const readAuditStatus = (fields: JsonObject): number | undefined =>
  AUDIT_KEYS.map((key) => parseWhole(textOf(fields[key]).replace(/\.\d+$/, ''))).find((status) => status !== undefined)

/**
 * Whether the agent in a list of the messenger is a friend whom the user can write to. Only its author can do that
 * before it was approved.
 */
export function isMicroChatFriend(fields: JsonObject): boolean {
  if (!readFlag(fields, ['has_add', 'hasAdd', 'is_friend', 'isFriend'])) return false
  return (
    readAuditStatus(fields) === 1 ||
    readFlag(fields, ['is_owner', 'isOwner', 'owned_by_current_user', 'ownedByCurrentUser']) === true
  )
}
