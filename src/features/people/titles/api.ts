import { ApiException, apiGet, apiPost, raisingCall } from '@/core/api'
import { type MyTitles, readMyTitles } from './titleAward'

export async function fetchMyTitles(): Promise<MyTitles> {
  const titles = readMyTitles(await raisingCall('称号信息加载失败', apiGet('/title/mine')))
  if (!titles) throw new ApiException('称号信息格式异常')
  return titles
}

export async function equipTitle(awardId: string): Promise<void> {
  await raisingCall('称号佩戴失败', apiPost('/title/equip', { body: { award_id: awardId } }))
}

export async function unequipTitle(): Promise<void> {
  await raisingCall('取消佩戴失败', apiPost('/title/unequip'))
}
