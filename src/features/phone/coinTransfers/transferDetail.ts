import { asyncHolder, stateHolder } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import type { Page } from '@/core/router'
import { microWallet } from '@/shared/microWallet'
import { changeSurely, isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchTransfer, receiveTransfer } from './api'

/** What the page answers once the user has taken the coins. */
export interface ReceivedTransfer {
  readonly changed: true
  readonly transfer_id: string
  /** The new line of the chat; empty when only a later look told that it was done. */
  readonly message: JsonObject
}

/** By id: whoever leaves during a receipt and comes back finds it still running. */
const receiving = stateHolder<ReadonlySet<string>>(new Set())

export function createTransferDetail(page: Page, transferId: string) {
  const transfer = asyncHolder(() => fetchTransfer(transferId))
  function finish(message: JsonObject) {
    void microWallet.refresh()
    showToast('已收款')
    page.close({ changed: true, transfer_id: transferId, message } satisfies ReceivedTransfer)
  }

  return {
    transfer,
    /** What is shown stays when it fails, and the user hears of it. */
    async refresh(): Promise<void> {
      await transfer.refresh()
      const { error, value } = transfer.state.get()
      if (error && value && page.alive) tellFailure(error, '请求失败，请稍后重试', showToast)
    },
    receiving,
    async receive(): Promise<void> {
      if (receiving.get().has(transferId)) return
      receiving.set((ids) => new Set(ids).add(transferId))
      try {
        const isAccepted = async () => (await fetchTransfer(transferId)).status === 'ACCEPTED' && {}
        finish(await changeSurely(() => receiveTransfer(transferId), isAccepted))
      } catch (error) {
        // it may have expired, or an earlier try has worked without anybody hearing of it
        if (isRefusal(error)) await transfer.refresh()
        if (transfer.state.get().value?.status === 'ACCEPTED') finish({})
        else tellFailure(error, '请求失败，请稍后重试', showToast)
      } finally {
        receiving.set((ids) => new Set([...ids].filter((id) => id !== transferId)))
      }
    },
  }
}
