import { pickBool, pickInt, pickText, pickTextOr } from './fields'
import { asJsonObject, isAbsent, type JsonObject, readText, timeAt } from './json'

/**
 * What the service says about the account itself, in any answer or stream: chat is suspended, or the user may need
 * help. These readers are in core because every answer is checked for them. The sheets that show them are in
 * `shared/accountWarnings`.
 */
export type RestrictionKind = 'chatSuspended' | 'youthModeBlocked'

export interface ChatRestriction {
  readonly kind: RestrictionKind
  readonly message: string
  /** Only a suspension ends by itself. */
  readonly suspendedUntil: Date | undefined
  readonly reason: string
}

export interface SafetyNotice {
  readonly type: 'crisis' | 'minor'
  readonly title: string
  readonly text: string
  readonly hotline: string
  readonly showEmergencyContact: boolean
}

export const RESTRICTION_CODES: Record<RestrictionKind, number> = { chatSuspended: 42910, youthModeBlocked: 42920 }

const RESTRICTION_TEXTS: Record<RestrictionKind, string> = {
  chatSuspended: '由于多次发送违规内容，聊天功能已被暂停',
  youthModeBlocked: '青少年模式下无法使用该功能',
}

const SAFETY_DEFAULTS = {
  crisis: {
    title: '你并不孤单',
    text: '如果你正经历困难或有伤害自己的想法，请及时联系身边信任的人，或拨打心理援助热线寻求专业帮助。',
    hotline: '12356',
  },
  minor: {
    title: '温馨提示',
    text: '我们注意到你可能是未成年人。为了你的健康成长，请在监护人的陪伴和指导下合理使用。',
    hotline: '',
  },
}

/** Some answers give seconds, others milliseconds. Everything above this number is milliseconds. */
const LAST_SECOND_COUNT = 99_999_999_999

function readSuspensionEnd(data: JsonObject): Date | undefined {
  const time = pickInt(data, ['suspended_until', 'suspendedUntil'])
  if (time === undefined || time <= 0) return undefined
  return timeAt(time > LAST_SECOND_COUNT ? time : time * 1000)
}

export function parseRestriction(code: unknown, data: unknown, message: unknown): ChatRestriction | undefined {
  const number = pickInt({ code }, ['code'])
  const kind = (['chatSuspended', 'youthModeBlocked'] as const).find((each) => RESTRICTION_CODES[each] === number)
  if (!kind) return undefined
  const details = asJsonObject(data) ?? {}
  return {
    kind,
    message: readText(message, RESTRICTION_TEXTS[kind]),
    suspendedUntil: kind === 'chatSuspended' ? readSuspensionEnd(details) : undefined,
    reason: pickTextOr(details, ['reason']),
  }
}

/** The restriction in the body of an answer, if it is one. */
export function restrictionFromEnvelope(body: unknown): ChatRestriction | undefined {
  const envelope = asJsonObject(body)
  return envelope && parseRestriction(envelope.code, envelope.data, envelope.message)
}

/** The restriction in an "error" event of a reply stream; older streams put its details beside the code. */
export function restrictionFromStreamError(event: JsonObject): ChatRestriction | undefined {
  return parseRestriction(event.code, isAbsent(event.data) ? event : event.data, event.message)
}

export function parseSafetyNotice(payload: unknown): SafetyNotice | undefined {
  const object = asJsonObject(payload)
  const name = object && pickText(object, ['type'])?.toLowerCase()
  if (!object || (name !== 'crisis' && name !== 'minor')) return undefined
  const defaults = SAFETY_DEFAULTS[name]
  return {
    type: name,
    title: pickTextOr(object, ['title'], defaults.title),
    text: pickTextOr(object, ['text', 'content'], defaults.text),
    hotline: pickTextOr(object, ['hotline'], defaults.hotline),
    showEmergencyContact: pickBool(object, ['show_emergency_contact', 'showEmergencyContact'], false),
  }
}

/** The first notice in the data of a successful answer. Lists are searched, nested objects are not. */
export function findSafetyNotice(data: unknown): SafetyNotice | undefined {
  if (!Array.isArray(data)) {
    const object = asJsonObject(data)
    return parseSafetyNotice(object?.safety_notice ?? object?.safetyNotice)
  }
  for (const item of data) {
    const notice = findSafetyNotice(item)
    if (notice) return notice
  }
  return undefined
}
