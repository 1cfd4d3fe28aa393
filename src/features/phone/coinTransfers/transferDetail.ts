import { asyncHolder, stateHolder } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import type { Page } from '@/core/router'
import { microWallet } from '@/shared/microWallet'
import { changeSurely, isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchTransfer, receiveTransfer } from './api'

/** The page's result after the user has accepted the coins. */
export interface ReceivedTransfer {
  readonly changed: true
  readonly transfer_id: string
  /** The new message in the chat. Empty if the answer got lost and the app has checked the transfer's state instead. */
  readonly message: JsonObject
}

/**
 * Ids of the transfers that are being accepted. Shared by all pages, so that a user who leaves and returns still sees
 * it.
 */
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
    /** After a failure, the old state stays visible and the user is told. */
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
        // the transfer may have expired, or an earlier attempt whose answer got lost has succeeded
        if (isRefusal(error)) await transfer.refresh()
        if (transfer.state.get().value?.status === 'ACCEPTED') finish({})
        else tellFailure(error, '请求失败，请稍后重试', showToast)
      } finally {
        receiving.set((ids) => new Set([...ids].filter((id) => id !== transferId)))
      }
    },
  }
}
