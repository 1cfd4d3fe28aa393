/*
 * Fetches the phone's contacts and reads each object of the answer with `readPhoneContact`.
 */
import { apiGet, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import { type PhoneContact, readPhoneContact } from './phoneContact'

export const fetchPhoneContacts = async (): Promise<PhoneContact[]> =>
  readObjectList(await raisingCall('通讯录加载失败', apiGet('/sim-phone/contacts')), readPhoneContact)
