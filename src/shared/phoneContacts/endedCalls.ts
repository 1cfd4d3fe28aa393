import { stateHolder } from '@/core/holders'

/** So many calls have ended with the service's knowledge. Before that the phone's log doesn't have them. */
export const endedCalls = stateHolder(0)
