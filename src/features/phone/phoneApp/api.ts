import { apiGet, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import { type PhoneContact, readPhoneContact } from '@/shared/phoneContacts'
import { type PhoneCallRecord, readPhoneCall } from './phoneCall'

export const fetchPhoneCalls = async (): Promise<PhoneCallRecord[]> =>
  readObjectList(await raisingCall('通话记录加载失败', apiGet('/sim-phone/calls')), readPhoneCall)

export const fetchPhoneContacts = async (): Promise<PhoneContact[]> =>
  readObjectList(await raisingCall('通讯录加载失败', apiGet('/sim-phone/contacts')), readPhoneContact)
