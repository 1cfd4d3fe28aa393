/*
 * Loads the phone's call log and reads each entry with `readPhoneCall`; a failed request rejects.
 */
import { apiGet, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import { type PhoneCallRecord, readPhoneCall } from './phoneCall'

export const fetchPhoneCalls = async (): Promise<PhoneCallRecord[]> =>
  readObjectList(await raisingCall('通话记录加载失败', apiGet('/sim-phone/calls')), readPhoneCall)
