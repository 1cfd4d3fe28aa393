import { isAppResumed, onAppLifecycle } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import { readTextList } from '@/core/json'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { userPrefs } from '@/core/userPrefs'
import { energyOverview } from '@/shared/energy'
import { showSnack } from '@/ui/feedback'
import { isOrderPaid } from './api'

const KEY = 'recharge_open_orders_v1'
/** Nobody pays older ones any more. */
const MOST_ORDERS = 5
const MOST_CHECKS = 45
const BETWEEN_CHECKS = 2000
/** At each return: whoever comes straight from paying is often faster than the confirmation. */
const CHECKS_AT_RETURN = 3

interface OpenOrders {
  readonly numbers: readonly string[]
  /** The newest one is asked about until its payment has arrived, or has taken too long. */
  readonly isWaiting: boolean
}

/** What an open recharge page does when something becomes known. */
interface Listener {
  onPaid(): void
  /** The newest one has been waited for in vain. Its payment may still arrive. */
  onLate(): void
}

export const tellArrived = () => showSnack('充值的铜币已到账')

const rest = () => new Promise((done) => setTimeout(done, BETWEEN_CHECKS))

/**
 * Orders that went out to be paid and have no confirmation yet. The user is away meanwhile, in another company's app or on
 * its page, for as long as they like: only what is asked while the app is in front counts as waiting, and each return
 * asks again. Whoever has left the recharge page, or has closed the app, hears of it all the same.
 */
export function createOpenOrders(pause: () => Promise<unknown> = rest) {
  const store = userPrefs()
  const state = stateHolder<OpenOrders>({ numbers: [], isWaiting: false })
  let listeners: readonly Listener[] = []
  /** So many questions are left. */
  let patience = 0
  let asking: Promise<void> | undefined

  function setNumbers(change: (numbers: readonly string[]) => readonly string[]) {
    const numbers = change(state.get().numbers).slice(-MOST_ORDERS)
    state.patch({ numbers })
    void (numbers.length > 0 ? store.write(KEY, [...numbers]) : store.remove(KEY)).catch(console.debug)
  }

  function tellArrival() {
    void energyOverview.refresh()
    const page = listeners.at(-1)
    if (page) page.onPaid()
    else tellArrived()
  }

  /** A question that fails only means "not yet". */
  async function askOnce() {
    const { numbers } = state.get()
    const answers = await Promise.all(numbers.map((number) => isOrderPaid(number).catch(() => false)))
    const paid = numbers.filter((_, place) => answers[place])
    if (paid.length === 0) return
    setNumbers((all) => all.filter((number) => !paid.includes(number)))
    state.patch({ isWaiting: false })
    tellArrival()
  }

  async function askOn() {
    const isOpen = () => state.get().numbers.length > 0 && patience > 0
    while (isOpen() && isAppResumed()) {
      patience--
      await askOnce()
      if (isOpen()) await pause()
    }
    if (patience > 0 || !state.get().isWaiting) return
    state.patch({ isWaiting: false })
    listeners.at(-1)?.onLate()
  }
  const ask = (): Promise<void> => {
    asking ??= askOn().finally(() => {
      asking = undefined
    })
    return asking
  }

  const askAgain = () => {
    patience = Math.max(patience, CHECKS_AT_RETURN)
    return ask()
  }
  const drop = (number: string) => setNumbers((all) => all.filter((other) => other !== number))
  const stopFollowing = onAppLifecycle((life) => {
    if (life === 'resumed' && state.get().numbers.length > 0) void askAgain()
  })
  const stopWatchingUser = session.onUserChange(() => {
    stopFollowing()
    stopWatchingUser()
    patience = 0
  })

  async function restore() {
    const kept = readTextList(await store.readTextList(KEY).catch(() => []))
    if (kept.length === 0) return
    setNumbers((numbers) => [...kept, ...numbers])
    await askAgain()
  }

  const restoring = restore()

  return {
    state: state as Watchable<OpenOrders>,
    /** Resolves when what was left open at an earlier visit has been asked about. */
    ready: () => restoring,
    /** Before the payment opens: the phone may end the app while another one is in front. */
    add: (number: string) => setNumbers((all) => [...all, number]),
    /** The payment wasn't made. */
    drop,
    /** The user is back, or the payment is open beside the app. Resolves when that is known, or took too long. */
    async waitFor(number: string): Promise<void> {
      if (!state.get().numbers.includes(number)) return
      patience = MOST_CHECKS
      state.patch({ isWaiting: true })
      await ask()
    },
    /** The user wants to pay anew. Should the last payment arrive after all, that is told. */
    stopWaiting: () => state.patch({ isWaiting: false }),
    /** Answers the way to stop. */
    listen(listener: Listener): () => void {
      listeners = [...listeners, listener]
      return () => {
        listeners = listeners.filter((other) => other !== listener)
      }
    },
  }
}

export type OpenOrdersHolder = ReturnType<typeof createOpenOrders>

export const openOrders = perUser(() => createOpenOrders())
