import { apiGet, loggingCall } from '@/core/api'
import { type DisplayRule, parseDisplayRules } from './displayRule'

/** Returns an empty list if the service refuses. */
export const fetchDisplayRules = async (agentId: string): Promise<DisplayRule[]> =>
  parseDisplayRules(await loggingCall(apiGet('/agent/display-regex/active', { query: { model_id: agentId } })))
