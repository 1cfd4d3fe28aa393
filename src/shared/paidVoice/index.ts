export type { VoiceQuote, VoiceRoad } from './api'
export { createPaidVoice, type PaidVoice } from './paidVoice'
export { askVoiceCost } from './VoiceCostSheet'
