/*
 * Reads the battery's level and charging state, from the native host or, in a browser, from
 * `navigator.getBattery`. `readBatteryState` checks either answer in the same way.
 */
import { nativeChannel, setBrowserForm } from './host'

const CHANNEL = 'com.tidewell/share'
const channel = nativeChannel(CHANNEL)

export interface BatteryState {
  /** In percent. */
  readonly level: number
  readonly charging: boolean
}

interface BrowserBattery {
  level: number
  charging: boolean
}

setBrowserForm(CHANNEL, async (method) => {
  if (method !== 'batteryState' || typeof navigator === 'undefined') return undefined
  const { getBattery } = navigator as { getBattery?: () => Promise<BrowserBattery> }
  // Taken off `navigator`, the function has lost its `this`, so it is passed again. Browsers
  // without it give undefined.
  const battery = await getBattery?.call(navigator)
  // The browser reports a fraction. Rounding is needed because 0.57 * 100 is slightly below 57,
  // and a level that isn't an integer is rejected later.
  return battery && { level: Math.round(battery.level * 100), charging: battery.charging }
})

/** Undefined where the phone doesn't tell. */
export async function readBatteryState(): Promise<BatteryState | undefined> {
  const state = await channel.invoke<Partial<BatteryState> | undefined>('batteryState')
  const { level, charging } = state ?? {}
  return Number.isInteger(level) && Number(level) >= 0
    ? { level: Number(level), charging: charging === true }
    : undefined
}
