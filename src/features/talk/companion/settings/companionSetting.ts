import { asJsonObject, isAbsent, readText, textOf } from '@/core/json'

/** Whether an agent knows the current time, and when it greets the user. */
export interface CompanionSetting {
  readonly realTime: boolean
  readonly morningEnabled: boolean
  readonly morningTime: string
  readonly nightEnabled: boolean
  readonly nightTime: string
  readonly energyPerGreeting: number
}

/** Ordinary chats, or those of the simulated phone. */
export type CompanionScope = 'ORDINARY' | 'SIM'

export const readSwitch = (value: unknown): boolean =>
  value === true || value === 1 || (typeof value === 'string' && value.toLowerCase() === 'true')

/** The price of one message in energy. It is 2 if the service doesn't tell. */
export const readPrice = (value: unknown): number => {
  const text = textOf(value).trim()
  return !isAbsent(value) && /^\d+$/.test(text) ? Number(text) : 2
}

export function parseCompanionSetting(data: unknown): CompanionSetting {
  const object = asJsonObject(data) ?? {}
  return {
    realTime: readSwitch(object.real_time),
    morningEnabled: readSwitch(object.morning_enabled),
    morningTime: readText(object.morning_time, '08:00'),
    nightEnabled: readSwitch(object.night_enabled),
    nightTime: readText(object.night_time, '22:30'),
    energyPerGreeting: readPrice(object.energy_per_greeting),
  }
}

export function describeGreetings({ morningEnabled, morningTime, nightEnabled, nightTime }: CompanionSetting): string {
  const times = [morningEnabled && `早安 ${morningTime}`, nightEnabled && `晚安 ${nightTime}`].filter(Boolean)
  return times.join(' · ') || '未开启 · 到点由 ta 主动问候你'
}

/** Times have the format "HH:mm", so they can be compared as texts. */
export const isGreetingTimeAllowed = (time: string): boolean => time >= '05:00' && time <= '23:30'
