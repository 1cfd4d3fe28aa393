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
/** Older ones are forgotten, because nobody pays them any more. */
const MOST_ORDERS = 5
const MOST_CHECKS = 45
const BETWEEN_CHECKS = 2000
/** Users who come straight from paying are often faster than the confirmation, so one question isn't enough. */
const CHECKS_AT_RETURN = 3

interface OpenOrders {
  readonly numbers: readonly string[]
  /** True until the newest order is confirmed or has taken too long. */
  readonly isWaiting: boolean
}

/** The callbacks of an open recharge page. */
interface Listener {
  onPaid(): void
  /** The newest order wasn't confirmed in time. Its payment may still arrive. */
  onLate(): void
}

export const tellArrived = () => showSnack('充值的铜币已到账')

const rest = () => new Promise((done) => setTimeout(done, BETWEEN_CHECKS))

/**
 * Orders whose payment isn't confirmed yet. Users pay in another app or on another page, and may take any time for it.
 * So the service is only asked while this app is in front, and again at each return. Users are also told about a
 * payment after they have left the recharge page or restarted the app.
 */
export function createOpenOrders(pause: () => Promise<unknown> = rest) {
  const store = userPrefs()
  const state = stateHolder<OpenOrders>({ numbers: [], isWaiting: false })
  let listeners: readonly Listener[] = []
  /** How many more times the service may be asked. */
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

  /** A failed request counts as "not paid yet". */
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
    /** Resolves when the orders from before a restart have been checked. */
    ready: () => restoring,
    /** Call this before the payment opens, because the phone may end the app while another one is in front. */
    add: (number: string) => setNumbers((all) => [...all, number]),
    /** Call this if the payment was cancelled or couldn't be opened. */
    drop,
    /**
     * Call this when the user is back, or when the payment is open beside the app. Resolves when the payment is
     * confirmed or has taken too long, or when the app goes to the background.
     */
    async waitFor(number: string): Promise<void> {
      if (!state.get().numbers.includes(number)) return
      patience = MOST_CHECKS
      state.patch({ isWaiting: true })
      await ask()
    },
    /** Lets the user pay again. If the last payment still arrives, the user is told. */
    stopWaiting: () => state.patch({ isWaiting: false }),
    /** Returns a function that removes the listener. */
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
