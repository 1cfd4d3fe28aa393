import { apiGet, askObject } from '@/core/api'
import { asJsonObject, type JsonObject, readInt } from '@/core/json'

/** The user's virtual coins (虚拟币), the money of the simulated phone. */
export interface MicroWalletSummary {
  readonly coinBalance: number
  /** Since the account was created. */
  readonly totalEarned: number
  readonly totalSpent: number
}

/** Missing numbers count as 0. */
export function readMicroWallet(value: unknown): MicroWalletSummary {
  const wallet: JsonObject = asJsonObject(value) ?? {}
  return {
    coinBalance: readInt(wallet.coinBalance ?? wallet.coin_balance),
    totalEarned: readInt(wallet.totalEarned ?? wallet.total_earned),
    totalSpent: readInt(wallet.totalSpent ?? wallet.total_spent),
  }
}

export const getMicroWallet = async (): Promise<MicroWalletSummary> =>
  readMicroWallet((await askObject('微聊钱包加载失败，请稍后重试', apiGet('/deziv/micro-store/wallet'))).wallet)
