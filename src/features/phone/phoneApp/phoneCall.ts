/*
 * Turns the service's call objects into `PhoneCallRecord`s and puts them into words. Field names
 * are accepted in camel or snake case, and missing values become empty text, 0 or `undefined`, so
 * `describeCall` has to cope with a call without a number.
 */
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { readPhoneTime } from '@/shared/phoneContacts'

/** A call in the phone's call log. */
export interface PhoneCallRecord {
  /** Empty if the service doesn't send it. */
  readonly id: string
  readonly name: string
  readonly phoneNumber: string
  readonly avatarUrl?: string
  /** The agent has called the user. */
  readonly isIncoming: boolean
  /**
   * True with a duration of at least 1 second or a readable answer time, so a connected call can
   * have 0 `seconds`.
   */
  readonly isConnected: boolean
  readonly seconds: number
  readonly startTime?: Date
}

export function readPhoneCall(item: JsonObject): PhoneCallRecord {
  // A negative or missing duration counts as 0.
  const seconds = Math.max(0, pickInt(item, ['durationSeconds', 'duration_seconds']) ?? 0)
  return {
    id: pickTextOr(item, ['callId', 'call_id']),
    name: pickTextOr(item, ['displayName', 'display_name']),
    phoneNumber: pickTextOr(item, ['phoneNumber', 'phone_number']),
    avatarUrl: pickText(item, ['avatarUrl', 'avatar_url']),
    isIncoming: pickText(item, ['direction']) === 'INCOMING',
    isConnected: seconds >= 1 || readPhoneTime(item, ['answerTime', 'answer_time']) !== undefined,
    seconds,
    startTime: readPhoneTime(item, ['startTime', 'start_time']),
  }
}

/** "2分5秒", "2分钟", "45秒" */
export function callDurationLabel(seconds: number): string {
  if (seconds < 1) return '少于1分钟'
  // 125 seconds give 2 and 5; 120 give 2 and 0, and then the seconds are left out.
  const minutes = Math.floor(seconds / 60)
  const rest = seconds % 60
  if (minutes === 0) return `${rest}秒`
  return rest > 0 ? `${minutes}分${rest}秒` : `${minutes}分钟`
}

/** The text below the name. */
export function describeCall({ isConnected, phoneNumber, seconds }: PhoneCallRecord): string {
  if (isConnected) return `${phoneNumber || '语音通话'} · ${callDurationLabel(seconds)}`
  return phoneNumber ? `未接通 · ${phoneNumber}` : '未接通'
}
