import { apiDelete, apiGet, apiPut, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readObjectList, readText, textOf } from '@/core/json'
import { ComplianceFeatureUnavailable, isEndpointMissing } from '@/core/refusals'
import { removeSurely, setSurely } from '@/shared/outbox'

/** The ranking is public unless the service clearly says no. */
function readRankPublic(data: unknown): boolean {
  const object = asJsonObject(data)
  const value = object?.rank_public ?? object?.rankPublic ?? true
  if (typeof value === 'boolean') return value
  return typeof value === 'number' ? value !== 0 : !['false', '0'].includes(textOf(value).trim().toLowerCase())
}

export const fetchRankPublic = async (): Promise<boolean> =>
  readRankPublic(await raisingCall('活跃榜隐私设置加载失败', apiGet('/model/activity-rank-privacy')))

export async function saveRankPublic(isPublic: boolean): Promise<void> {
  const body = { rank_public: isPublic }
  await setSurely(() => raisingCall('活跃榜隐私设置保存失败', apiPut('/model/activity-rank-privacy', { body })))
}

/** Some services don't offer a function yet. Pages show that in another way than a failure. */
async function orUnavailable<T>(feature: string, call: Promise<T>): Promise<T> {
  try {
    return await call
  } catch (error) {
    throw isEndpointMissing(error) ? new ComplianceFeatureUnavailable(feature) : error
  }
}

/** The person whom the app suggests to call if the user seems to need help. */
export interface EmergencyContact {
  readonly name: string
  readonly phone: string
  readonly relation: string
}

const CONTACT = '/user/emergency-contact'

export async function fetchEmergencyContact(): Promise<EmergencyContact | undefined> {
  const call = raisingCall('紧急联系人加载失败', apiGet(CONTACT))
  const data = asJsonObject(await orUnavailable('emergency-contact', call))
  const contact = { name: readText(data?.name), phone: readText(data?.phone), relation: readText(data?.relation) }
  return contact.name || contact.phone ? contact : undefined
}

export async function saveEmergencyContact(contact: EmergencyContact): Promise<void> {
  const send = () => raisingCall('保存失败，请稍后再试', apiPut(CONTACT, { body: contact }))
  await orUnavailable('emergency-contact', setSurely(send))
}

const removeContact = removeSurely(() => raisingCall('删除失败，请稍后再试', apiDelete(CONTACT)))

export const deleteEmergencyContact = (): Promise<void> => orUnavailable('emergency-contact', removeContact(CONTACT))

/** An AI service that the app uses, with its official registration. */
export interface ModelDisclosureItem {
  readonly name: string
  readonly provider: string
  readonly filingNumber: string
  readonly usage: string
}

const readDisclosure = (item: JsonObject): ModelDisclosureItem => ({
  name: readText(item.name),
  provider: readText(item.provider),
  filingNumber: readText(item.filing_no) || readText(item.filingNo),
  usage: readText(item.usage),
})

export async function fetchModelDisclosures(): Promise<ModelDisclosureItem[]> {
  const call = raisingCall('公示信息加载失败', apiGet('/app-config/model-disclosure'))
  const data = await orUnavailable('model-disclosure', call)
  return readObjectList(data, readDisclosure).filter(({ name }) => name !== '')
}
