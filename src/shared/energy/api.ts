import { apiGet, apiPost, raisingCall } from '@/core/api'
import { type EnergyOverview, parseEnergyOverview } from './energyOverview'

export const fetchEnergyOverview = async (): Promise<EnergyOverview> =>
  parseEnergyOverview(await raisingCall('能量中心加载失败', apiGet('/user/getDayGet')))

export const sendCheckIn = async (): Promise<EnergyOverview> =>
  parseEnergyOverview(await raisingCall('签到失败', apiPost('/user/check-in')))
