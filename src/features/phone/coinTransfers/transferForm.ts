import { stateHolder } from '@/core/holders'
import { parseWhole } from '@/core/json'
import type { Page } from '@/core/router'
import { showCoinsShortDialog } from '@/shared/coinShortage'
import { microWallet } from '@/shared/microWallet'
import { showToast } from '@/ui/feedback'

const MOST_COINS = 1_000_000
export const NO_AMOUNT = '请输入整数虚拟币金额'

/** The page's result. The chat that has opened the page sends the coins. */
export interface TransferOrder {
  readonly model_id: string
  readonly amount: number
  readonly remark: string
}

export const readAmount = (text: string): number | undefined => {
  const amount = parseWhole(text.trim())
  return amount !== undefined && amount >= 1 ? amount : undefined
}

export function createTransferForm(page: Page, agentId: string) {
  const amount = stateHolder('')
  const remark = stateHolder('')
  let isBusy = false
  void microWallet.refresh()

  return {
    amount,
    remark,
    async confirm(): Promise<void> {
      if (isBusy) return
      const coins = readAmount(amount.get())
      if (coins === undefined) return showToast(NO_AMOUNT)
      if (coins > MOST_COINS) return showToast(`单次转账不能超过${MOST_COINS}虚拟币`)
      // if the balance is unknown or outdated, the service decides
      const { value, loading, error } = microWallet.state.get()
      const balance = (loading || error ? undefined : value?.coinBalance) ?? coins
      if (balance >= coins) {
        const order: TransferOrder = { model_id: agentId, amount: coins, remark: remark.get().trim() }
        return page.close(order)
      }
      isBusy = true
      await showCoinsShortDialog(`当前余额 ${balance} 虚拟币，还差 ${coins - balance}`)
      isBusy = false
    },
  }
}
