import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { type Page, rememberUserPage } from '@/core/router'
import { microWallet } from '@/shared/microWallet'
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

export interface FilledIn<C> {
  readonly filled: C | undefined
  /** Where it was filled in at an earlier visit: forgets that. */
  readonly giveUp: (() => void) | undefined
  /** What stands in the form now, for when it is closed too soon. */
  readonly keep: (choice: C) => void
}

/** What came of a payment. */
export interface Outcome {
  /** The user hears it wherever they are by now. */
  readonly words: string
  /** Opens what there is to see, unless the user is elsewhere. */
  show(): unknown
}

interface Payment<C> {
  /** The same for the same goods. */
  key: string
  /** What is paid for. */
  what: string
  /** Said when the service gives no reason. */
  fallback: string
  /** Who pays and the like; with what was filled in when that failed before. */
  ask(before: FilledIn<C>): Promise<C | undefined>
  pay(choice: C): Promise<Outcome>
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
  let begun = 0

  /** Whether the user is still where they are now, and hasn't begun to buy something else. */
  function followUser() {
    const mine = begun
    const isThere = rememberUserPage()
    return () => page.alive && mine === begun && isThere()
  }

  /** True when it makes sense to ask once more. */
  async function tell(
    error: unknown,
    { what, fallback }: Pick<Payment<unknown>, 'what' | 'fallback'>,
    isThere: boolean,
  ) {
    if (!isThere) {
      if (isFailureTold(error)) return false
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

  /** Asks until it is paid for or given up. */
  async function tryToPay<C>({ key, ask, pay, ...payment }: Payment<C>): Promise<(() => unknown) | undefined> {
    let filled = unpaidForms.get(key) as C | undefined
    let giveUp = filled && (() => void unpaidForms.delete(key))
    const keep = (choice: C) => void unpaidForms.set(key, choice)
    while (page.alive) {
      const choice = await ask({ filled, giveUp, keep })
      if (!choice || !page.alive) return
      filled = choice
      giveUp = undefined
      keep(choice)
      const isThere = followUser()
      const result = await busy.run(() =>
        pay(choice).then(
          (outcome) => ({ outcome }),
          (error: unknown) => ({ error }),
        ),
      )
      if ('outcome' in result) {
        const { words, show } = result.outcome
        unpaidForms.delete(key)
        showToast(words, { long: !isThere() })
        return () => isThere() && show()
      }
      if (!(await tell(result.error, payment, isThere()))) return
    }
  }

  return {
    /** The user wants to buy something: what is still on its way opens nothing over it. */
    begin: () => void begun++,

    async askAndPay<C>(payment: Payment<C>): Promise<void> {
      const show = await keepDoubts(() => tryToPay(payment))
      // whatever was refused or got lost: balance, goods or orders were other than they looked
      if (page.alive && (show || unpaidForms.has(payment.key))) renew()
      else if (show) void microWallet.refresh()
      await show?.()
    },

    /** An agent friend who is to pay decides in the chat of the two. */
    outcomeFor(payer: MicroParty, paid: string, asked: string, showResult: () => unknown): Outcome {
      if (!isAgentParty(payer)) return { words: paid, show: showResult }
      return {
        words: `${asked}${payer.displayName}`,
        async show() {
          await dialogs.openChat(payer.id)
          if (page.alive) renew()
        },
      }
    },
  }
}
