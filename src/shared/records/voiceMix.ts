/** One of the mixed voices, with its share from 1 to 100. */
export interface VoiceWeight {
  readonly voiceId: string
  readonly weight: number
}

/** The argument and the result of "/voicePage". */
export interface VoiceMixSettings {
  readonly weights: readonly VoiceWeight[]
  /** 1 is the normal speed. */
  readonly speed: number
  readonly pitch: number
}

export const NO_VOICE: VoiceMixSettings = { weights: [], speed: 1, pitch: 0 }

/** "1 个音色 · 1.0x · 音调 0" */
export function voiceSummary({ weights, speed, pitch }: VoiceMixSettings): string {
  if (weights.length === 0) return '未选择音色'
  const voices = weights.length === 1 ? '1 个音色' : `${weights.length} 个混音`
  return `${voices} · ${speed.toFixed(1)}x · 音调 ${pitch}`
}

export const voiceWeightToJson = ({ voiceId, weight }: VoiceWeight) => ({ voice_id: voiceId, weight })
