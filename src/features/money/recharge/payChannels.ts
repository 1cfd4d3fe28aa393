import { asJsonObject, isAbsent, textOf } from '@/core/json'

export type PayChannel = 'WECHAT' | 'ALIPAY'

const isKnown = (code: string): code is PayChannel => code === 'WECHAT' || code === 'ALIPAY'

/** Returns an empty list for an unreadable answer. The order then names no channel, and the service chooses one. */
export function readPayChannels(data: unknown): PayChannel[] {
  const listed = asJsonObject(data)?.channels
  if (!Array.isArray(listed)) return []
  const values = listed.map((item) => asJsonObject(item)?.channel ?? item)
  const codes = values.filter((value) => !isAbsent(value)).map((value) => textOf(value).trim().toUpperCase())
  return [...new Set(codes.filter(isKnown))]
}

/** There is nothing to choose if the service only offers WeChat. */
export const shouldShowChannelPicker = (channels: readonly PayChannel[]): boolean =>
  channels.length > 1 || channels[0] === 'ALIPAY'

export const effectivePayChannel = (
  channels: readonly PayChannel[],
  picked: PayChannel | undefined,
): PayChannel | undefined => (picked && channels.includes(picked) ? picked : channels[0])
