export type { VoiceQuote, VoiceRoad } from './api'
export { createPaidVoice, type PaidVoice, type PaidVoiceState } from './paidVoice'
export { askVoiceCost, type VoiceCostLook } from './VoiceCostSheet'
