/*
 * Loads the energy overview and sends the daily check-in. Both answers pass through one parser, so
 * a check-in yields a whole overview.
 */
import { apiGet, apiPost, askObject } from '@/core/api'
import { type EnergyOverview, parseEnergyOverview } from './energyOverview'

const UNREADABLE = '能量中心返回数据异常'

export const fetchEnergyOverview = async (): Promise<EnergyOverview> =>
  parseEnergyOverview(await askObject('能量中心加载失败', apiGet('/user/getDayGet'), UNREADABLE))

export const sendCheckIn = async (): Promise<EnergyOverview> =>
  parseEnergyOverview(await askObject('签到失败', apiPost('/user/check-in'), UNREADABLE))
