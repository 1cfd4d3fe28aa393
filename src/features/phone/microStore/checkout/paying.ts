import { apiErrorTextOr, hasCode } from '@/core/api'
import type { Page } from '@/core/router'
import { isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import type { Busy } from '../busy'
import { isAgentParty, type MicroParty } from '../records/checkout'
import { keepDoubts, unpaidForms } from './purchases'

export interface PayingDialogs {
  showCoinsShort(message: string): Promise<unknown>
  showEnergyShort(message: string): Promise<unknown>
  /** Ends when the user has come back. */
  openChat(agentId: string): Promise<unknown>
}

interface Payment<C> {
  /** The same for the same goods. */
  key: string
  /** What is paid for. */
  what: string
  /** Said when the service gives no reason. */
  fallback: string
  /** Who pays and the like; with what was filled in when that failed before. */
  ask(filled: C | undefined): Promise<C | undefined>
  /** Answers what comes after it. */
  pay(choice: C): Promise<() => unknown>
}

interface PayingInputs {
  page: Pick<Page, 'alive'>
  busy: Busy
  dialogs: PayingDialogs
  /** Balance, goods and orders have changed. */
  renew(): void
}

/** What all payments of the store have in common. */
export function createPaying({ page, busy, dialogs, renew }: PayingInputs) {
  /** True when it makes sense to ask once more. */
  async function tell(error: unknown, { what, fallback }: Pick<Payment<unknown>, 'what' | 'fallback'>) {
    if (!page.alive) {
      // who has left doesn't see which purchase a plain "no connection" speaks of
      const say = (text: string) => showToast(text, { long: true })
      if (isRefusal(error)) tellFailure(error, fallback, (reason) => say(`「${what}」没有买成：${reason}`))
      else say(`没有收到「${what}」的付款结果，可在“已购买”中查看`)
      return false
    }
    if (hasCode(error, 40204)) await dialogs.showCoinsShort(apiErrorTextOr(error, ''))
    else if (hasCode(error, 40201)) await dialogs.showEnergyShort(apiErrorTextOr(error, fallback))
    else {
      tellFailure(error, fallback, showToast)
      return true
    }
    return false
  }

  /** Asks until it is paid for or given up. Answers what comes after a payment. */
  async function tryToPay<C>(payment: Payment<C>): Promise<(() => unknown) | undefined> {
    const { key } = payment
    let filled = unpaidForms.get(key) as C | undefined
    while (page.alive) {
      const choice = await payment.ask(filled)
      if (!choice || !page.alive) return
      filled = choice
      unpaidForms.set(key, choice)
      const result = await busy.run(() =>
        payment.pay(choice).then(
          (finish) => ({ finish }),
          (error: unknown) => ({ error }),
        ),
      )
      if (!result) return
      if ('finish' in result) {
        unpaidForms.delete(key)
        return result.finish
      }
      if (!(await tell(result.error, payment))) return
    }
  }

  return {
    async askAndPay<C>(payment: Payment<C>): Promise<void> {
      const finish = await keepDoubts(() => tryToPay(payment))
      if (finish) await finish()
      // whatever was refused or got lost: balance, goods or orders were other than they looked
      else if (page.alive && unpaidForms.has(payment.key)) renew()
    },

    /** The user hears of it wherever they are by now. An agent friend who is to pay decides in the chat of the two. */
    async finish(payer: MicroParty, paid: string, asked: string, showResult: () => unknown): Promise<void> {
      const isAsked = isAgentParty(payer)
      showToast(isAsked ? `${asked}${payer.displayName}` : paid)
      if (!page.alive) return
      renew()
      if (!isAsked) return void (await showResult())
      await dialogs.openChat(payer.id)
      if (page.alive) renew()
    },
  }
}
