import { apiGet, loggingCall } from '@/core/api'

/** For `parseAiPricing`. */
export const fetchPricing = (): Promise<unknown> => loggingCall(apiGet('/ai/pricing'))
