/*
 * Reads and changes the user's titles at the service, each call with its own failure text.
 */
import { apiGet, apiPost, askObject, raisingCall } from '@/core/api'
import { type MyTitles, readMyTitles } from './titleAward'

export const fetchMyTitles = async (): Promise<MyTitles> =>
  readMyTitles(await askObject('称号信息加载失败', apiGet('/title/mine'), '称号信息格式异常'))

/**
 * Gives back nothing, so the caller has to fetch the titles again to see the effect.
 */
export async function equipTitle(awardId: string): Promise<void> {
  await raisingCall('称号佩戴失败', apiPost('/title/equip', { body: { award_id: awardId } }))
}

export async function unequipTitle(): Promise<void> {
  await raisingCall('取消佩戴失败', apiPost('/title/unequip'))
}
