/*
 * Sends the requests about dates: the map, the lobby, offers, settings and the steps of a single
 * date. Nearly all of them pass the answer through askObject, with a message for the failure, and
 * then through a reader that makes a typed record of it. Where a function takes a request id, the
 * caller chooses it, and must use the same one when repeating a request whose answer was lost, so
 * that it counts once.
 */
import { apiGet, apiPost, apiPut, askObject, encodePathSegment, raisingCall } from '@/core/api'
import {
  type DateLobby,
  type DateMapHome,
  type DateSettings,
  readDateHome,
  readDateLobby,
  readDateSettings,
} from './records/home'
import { type DateExperience, type DateSession, readDateExperience, readDateSession } from './records/session'

const ROOT = '/deziv/dates'
export const sessionPath = (id: string) => `${ROOT}/sessions/${encodePathSegment(id)}`

export const loadDateHome = async (): Promise<DateMapHome> =>
  readDateHome(await askObject('赴约地图加载失败', apiGet(`${ROOT}/home`)))

export const loadDateLobby = async (): Promise<DateLobby> =>
  readDateLobby(await askObject('赴约天气加载失败', apiGet(`${ROOT}/phase2/home`)))

const offerPath = (id: string) => `${ROOT}/offers/${encodePathSegment(id)}`

export async function acceptDateOffer(id: string, requestId: string): Promise<DateSession> {
  const call = apiPost(`${offerPath(id)}/accept`, { body: { requestId } })
  return readDateSession(await askObject('接受邀约失败', call))
}

/**
 * The answer is handed on unread, because declining leaves no date to open.
 */
export const declineDateOffer = (id: string, requestId: string): Promise<unknown> =>
  raisingCall('拒绝邀约失败', apiPost(`${offerPath(id)}/decline`, { body: { requestId } }))

export interface DateInvitation {
  readonly agentId: string
  readonly locationCode: string
  /** May be empty. */
  readonly note: string
  /** China time without a time zone, or undefined for "now". */
  readonly scheduledFor: string | undefined
}

export async function inviteOnDate(invitation: DateInvitation, requestId: string): Promise<DateSession> {
  const { agentId, locationCode, note, scheduledFor } = invitation
  const fields = { modelId: agentId, locationCode, invitationNote: note, requestId }
  // The field is left out altogether for "now", and an empty string counts as "now" too.
  const body = scheduledFor ? { ...fields, scheduledFor } : fields
  const fallback = scheduledFor ? '预约邀请发送失败' : '邀请发送失败'
  return readDateSession(await askObject(fallback, apiPost(`${ROOT}/sessions`, { body })))
}

/**
 * Returns the settings from the service's answer, not the ones that were passed in.
 */
export async function saveDateSettings({ isProactive }: DateSettings): Promise<DateSettings> {
  const call = apiPut(`${ROOT}/settings`, { body: { proactiveEnabled: isProactive } })
  return readDateSettings(await askObject('赴约设置保存失败', call))
}

export const loadDateSession = async (id: string): Promise<DateSession> =>
  readDateSession(await askObject('行程加载失败', apiGet(sessionPath(id))))

export const loadDateExperience = async (id: string): Promise<DateExperience> =>
  readDateExperience(await askObject('行程体验加载失败', apiGet(`${sessionPath(id)}/experience`)))

/**
 * Shared by the steps of an existing date. With the id 7 and 'finish' it posts to
 * /deziv/dates/sessions/7/finish, and it returns the date as it is after the step. A step without
 * a body passes no options at all.
 */
async function change(id: string, what: string, fallback: string, body?: object): Promise<DateSession> {
  const call = apiPost(`${sessionPath(id)}/${what}`, body ? { body: { ...body } } : undefined)
  return readDateSession(await askObject(fallback, call))
}

export const startDateSession = (id: string, maxAcceptedCost: number, requestId: string) =>
  change(id, 'start', '行程准备失败', { requestId, maxAcceptedCost })

export const sendDateMessage = (id: string, content: string, requestId: string) =>
  change(id, 'messages', '消息发送失败', { content, requestId })

export const buyDateItem = (id: string, itemCode: string, requestId: string) =>
  change(id, 'purchases', '场景物品购买失败', { itemCode, requestId })

export const finishDateSession = (id: string, requestId: string) => change(id, 'finish', '行程结束失败', { requestId })

/**
 * The one step here without a request id.
 */
export const abandonDateSession = (id: string) => change(id, 'abandon', '取消行程失败')
