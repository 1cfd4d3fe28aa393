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
  /** Resolves when the user has come back. */
  openChat(agentId: string): Promise<unknown>
}

export interface FilledIn<C> {
  readonly filled: C | undefined
  /** Discards what was filled in at an earlier visit. Undefined if nothing was. */
  readonly giveUp: (() => void) | undefined
  /** Keeps the current choices in case the form is closed before paying. */
  readonly keep: (choice: C) => void
}

/** The result of a successful payment. */
export interface Outcome {
  /** Shown as a toast, also if the user has left the page. */
  readonly words: string
  /** Opens the order or chat. Only called if the user is still on the page. */
  show(): unknown
}

interface Payment<C> {
  /** Identifies the form, so that the next purchase of the same products finds what was filled in. */
  key: string
  /** The name of the products or order, for messages. */
  what: string
  /** The message if the service gives no reason for a failure. */
  fallback: string
  /** Opens the form, with what was filled in before a failed payment. Resolves to undefined if the user closes it. */
  ask(before: FilledIn<C>): Promise<C | undefined>
  pay(choice: C): Promise<Outcome>
}

interface PayingInputs {
  page: Pick<Page, 'alive'>
  busy: Busy
  dialogs: PayingDialogs
  /** Loads balance, products and orders again. */
  renew(): void
}

/** The common part of all payments in the store. */
export function createPaying({ page, busy, dialogs, renew }: PayingInputs) {
  let begun = 0

  /** Returns a function that tells whether the user is still on this page and hasn't started another purchase. */
  function followUser() {
    const mine = begun
    const isThere = rememberUserPage()
    return () => page.alive && mine === begun && isThere()
  }

  /** Reports a failed payment. Returns true if the form should open again. */
  async function tell(
    error: unknown,
    { what, fallback }: Pick<Payment<unknown>, 'what' | 'fallback'>,
    isThere: boolean,
  ) {
    if (!isThere) {
      if (isFailureTold(error)) return false
      // after leaving the page, the user needs to know which purchase is meant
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

  /** Opens the form until the payment has succeeded or the user gives up. Returns a function that shows the result. */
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
    /** Call this when the user starts a purchase: results of earlier ones must not open over its form. */
    begin: () => void begun++,

    async askAndPay<C>(payment: Payment<C>): Promise<void> {
      const show = await keepDoubts(() => tryToPay(payment))
      // also after a failed payment: balance, products or orders may have changed
      if (page.alive && (show || unpaidForms.has(payment.key))) renew()
      else if (show) void microWallet.refresh()
      await show?.()
    },

    /** The result of a payment. If an agent was asked to pay, it opens their chat, where they decide. */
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
