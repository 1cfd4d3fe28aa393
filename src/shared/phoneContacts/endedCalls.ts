import { stateHolder } from '@/core/holders'

/**
 * The number of calls whose end the service has confirmed. Lists of calls reload when it changes, because the service
 * only lists a call after that.
 */
export const endedCalls = stateHolder(0)
