import { pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, isAbsent } from '@/core/json'
import type { IconName } from '@/ui/Icon'
import { readPrice, readSwitch } from './companionSetting'

export interface ProactiveFrequency {
  readonly code: string
  readonly name: string
  readonly perDayText: string
  readonly description: string
  readonly icon: IconName
}

const BALANCED: ProactiveFrequency = {
  code: 'BALANCED',
  name: '日常陪伴',
  perDayText: '每天约 2 次',
  description: '自然穿插在一天里',
  icon: 'forum_outlined',
}

export const PROACTIVE_FREQUENCIES: readonly ProactiveFrequency[] = [
  {
    code: 'RELAXED',
    name: '松弛联系',
    perDayText: '每天约 1 次',
    description: '偶尔想起你时来聊聊',
    icon: 'wb_cloudy_outlined',
  },
  BALANCED,
  {
    code: 'CLOSE',
    name: '亲密联系',
    perDayText: '每天约 4 次',
    description: '更常分享和关心近况',
    icon: 'favorite_border',
  },
]

/** Whether and how often an agent writes by itself. */
export interface ProactiveSetting {
  readonly enabled: boolean
  readonly frequencyCode: string
  readonly frequencyLabel: string
  readonly energyPerMessage: number
  /** Why the service has paused the messages, for example because the user has too little energy. */
  readonly pausedReason: string | undefined
  /** When the next message is planned, in the service's format. */
  readonly nextSendTime: string | undefined
}

/** Chats and the phone's messenger use different names for the same fields. */
export function parseProactiveSetting(data: unknown): ProactiveSetting {
  const object = asJsonObject(data) ?? {}
  const frequencyCode = pickTextOr(object, ['frequency_code', 'frequencyCode'], 'BALANCED').toUpperCase()
  const known = PROACTIVE_FREQUENCIES.find(({ code }) => code === frequencyCode) ?? BALANCED
  return {
    enabled: readSwitch(object.enabled),
    frequencyCode,
    frequencyLabel: pickTextOr(object, ['frequency_label', 'frequencyLabel'], known.perDayText),
    energyPerMessage: readPrice(
      isAbsent(object.energy_per_message) ? object.energyPerMessage : object.energy_per_message,
    ),
    pausedReason: pickText(object, ['paused_reason']),
    nextSendTime: pickText(object, ['next_send_time', 'nextSendTime']),
  }
}

export const proactiveSummary = ({ enabled, frequencyLabel, energyPerMessage, pausedReason }: ProactiveSetting) =>
  enabled ? `${frequencyLabel} · ${energyPerMessage} 能量/条` : (pausedReason ?? '关闭 · 开启后 ta 会主动找你聊天')
