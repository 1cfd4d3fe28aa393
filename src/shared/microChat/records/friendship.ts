import { isAbsent, type JsonObject, parseWhole, textOf } from '@/core/json'

const WORDS: Readonly<Record<string, boolean>> = { 1: true, true: true, yes: true, 0: false, false: false, no: false }

/** The first key that says yes or no in any form decides. */
function readFlag(fields: JsonObject, keys: readonly string[]): boolean {
  for (const key of keys) {
    const value = fields[key]
    if (isAbsent(value)) continue
    if (typeof value === 'number') return value === 1
    const said = WORDS[textOf(value).trim().toLowerCase()]
    if (said !== undefined) return said
  }
  return false
}

const AUDIT_KEYS = ['pre_status', 'preStatus', 'audit_status', 'auditStatus']

/**
 * Whether an agent, as lists of the messenger describe it, is a friend whom the user can write to: strangers see it only
 * once it has been approved, its author always.
 */
export function isMicroChatFriend(fields: JsonObject): boolean {
  if (!readFlag(fields, ['has_add', 'hasAdd', 'is_friend', 'isFriend'])) return false
  const audit = AUDIT_KEYS.map((key) => parseWhole(textOf(fields[key]).replace(/\.\d+$/, ''))).find(
    (status) => status !== undefined,
  )
  return audit === 1 || readFlag(fields, ['is_owner', 'isOwner', 'owned_by_current_user', 'ownedByCurrentUser'])
}
