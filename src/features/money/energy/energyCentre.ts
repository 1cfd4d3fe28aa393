import { ApiException, isFailureTold, newRequestId } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { checkIn, energyOverview, fetchEnergyOverview } from '@/shared/energy'
import { isRefusal, isTurnedAway } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { buyEnergy, fetchExchangeStatus } from './api'
import { type PendingExchange, pendingExchangeOf } from './pendingExchange'

interface EnergyCentreState {
  readonly checkingIn: boolean
  readonly exchanging: boolean
  /**
   * An exchange without a clear answer. Until there is one, only the same amount can be exchanged, with the same id.
   */
  readonly pending: PendingExchange | undefined
}

const FINAL_CODES = [40001, 40002, 40203, 40902]

/** Whether the service has clearly refused. Then nothing was paid, and the exchange can be forgotten. */
const isDefinitiveExchangeError = (error: unknown): boolean =>
  error instanceof ApiException &&
  error.code !== undefined &&
  ((error.code >= 400 && error.code <= 499) || FINAL_CODES.includes(error.code))

const tell = (text: string, isError = false, seconds = 2) =>
  showSnack(text, { seconds, error: isError, icon: isError ? 'error_outline' : 'check_circle' })
const refuse = (text: string) => void tell(text, true)
const tellGain = (what: string, energy: number) => tell(`${what}成功，+${energy} 能量`)

export function createEnergyCentre() {
  const first: EnergyCentreState = { checkingIn: false, exchanging: false, pending: undefined }
  const state = stateHolder(first)
  const user = session.readUserId()
  const store = user.then((userId) => pendingExchangeOf(userId))
  /** Another user has signed in. Running requests still update what is stored, but no longer tell the user anything. */
  let isGone = false
  const stopWatching = session.onUserChange(() => {
    isGone = true
    stopWatching()
  })
  let ready: Promise<unknown> = Promise.resolve()
  /**
   * The id of an exchange that hasn't been sent yet. Only then does `isTurnedAway` mean that nothing was paid: the service
   * may refuse a repeat although it has carried out the first try.
   */
  let newId: string | undefined

  async function settle({ requestId }: PendingExchange) {
    state.patch({ pending: undefined })
    await (await store).clear(requestId)
  }

  /** Reads what is stored on the device, because another tab may have begun or settled an exchange. */
  async function readPending(): Promise<PendingExchange | undefined> {
    const pending = await (await store).read()
    if (!isGone) state.patch({ pending })
    return pending
  }

  /** Asks the service about an exchange without a clear answer, and returns it if it was carried out. */
  async function resumePendingExchange(): Promise<PendingExchange | undefined> {
    const pending = await readPending().catch(() => state.get().pending)
    if (!pending || isGone) return undefined
    const isDone = await fetchExchangeStatus(pending.requestId).catch(() => false)
    if (!isDone || isGone) return undefined
    await settle(pending)
    return pending
  }

  /** Sends both requests at once, so that a slow status doesn't keep the page empty. */
  const load = async () => {
    const isIdle = !state.get().exchanging
    const [found] = await Promise.all([isIdle ? resumePendingExchange() : undefined, energyOverview.refresh()])
    if (!found || isGone) return
    // the user was told that the outcome is unknown, and might otherwise exchange the same amount again
    tellGain('上次兑换', found.amount)
    // the balances may have been read before the exchange was carried out
    await energyOverview.refresh()
  }

  /** If the balances can't be loaded, they are calculated. */
  async function showBalances(amount: number) {
    const before = energyOverview.state.get().value
    const reckoned = before && {
      ...before,
      accountBalance: before.accountBalance - amount,
      energy: before.energy + amount,
    }
    const overview = (await fetchEnergyOverview().catch(() => undefined)) ?? reckoned
    if (overview && !isGone) energyOverview.set(overview)
  }

  /** Returns the request to send. If there is none, tells the user why. */
  async function prepare(amount: number): Promise<PendingExchange | undefined> {
    const balance = energyOverview.state.get().value?.accountBalance
    if (balance === undefined) return undefined
    let pending: PendingExchange | undefined
    try {
      pending = await readPending()
    } catch (error) {
      return void tellFailure(error, '无法核对上一笔兑换，请稍后重试', refuse)
    }
    if (amount < 1) return refuse(`请输入 1 至 ${balance} 之间的数量`)
    if (pending?.amount === amount) return pending
    if (pending) return refuse(`上一笔 ${pending.amount} 铜币兑换结果尚未确认，请先按原数量重试`)
    if (amount > balance) return refuse(`请输入 1 至 ${balance} 之间的数量`)
    const exchange = { requestId: newRequestId(), amount }
    try {
      await (await store).save(exchange)
      state.patch({ pending: exchange })
      newId = exchange.requestId
      return exchange
    } catch (error) {
      return void tellFailure(error, '兑换请求保存失败，请稍后重试', refuse)
    }
  }

  /** Returns the error, or undefined if the exchange was carried out. */
  async function pay(exchange: PendingExchange): Promise<unknown> {
    const isNew = newId === exchange.requestId
    newId = undefined
    try {
      await buyEnergy(exchange.amount, exchange.requestId)
      await settle(exchange)
      return undefined
    } catch (error) {
      if (isDefinitiveExchangeError(error) && (isNew || !isTurnedAway(error))) await settle(exchange)
      // the answer may have got lost after the coins were spent
      else if (await resumePendingExchange()) return undefined
      return error
    }
  }

  /** Returns true if the exchange was carried out. */
  async function exchange(amount: number): Promise<boolean> {
    await ready
    const request = isGone ? undefined : await prepare(amount)
    if (!request || isGone) return false
    const failure = await pay(request)
    if (isGone) return false
    if (failure) {
      if (state.get().pending && !isFailureTold(failure))
        tell(`没有收到兑换结果，铜币可能已经扣除。再兑换一次 ${amount} 铜币不会重复扣除`, true, 6)
      else tellFailure(failure, '兑换失败，请稍后重试', refuse)
      // the user may have fewer coins than the page shows
      if (isRefusal(failure)) void energyOverview.refresh()
      return false
    }
    await showBalances(amount)
    if (!isGone) tellGain('兑换', amount)
    return true
  }

  return {
    state: state as Watchable<EnergyCentreState>,

    /** Call this when the page is opened or pulled down. The old balances stay visible until the answer arrives. */
    refresh(): Promise<unknown> {
      ready = load()
      return ready
    },

    async exchangeCopperForEnergy(amount: number): Promise<boolean> {
      if (state.get().exchanging || !energyOverview.state.get().value) return false
      state.patch({ exchanging: true })
      try {
        return await exchange(amount)
      } finally {
        state.patch({ exchanging: false })
      }
    },

    async checkInToday(): Promise<void> {
      const overview = energyOverview.state.get().value
      if (!overview || overview.hasClaimedToday || state.get().checkingIn) return
      state.patch({ checkingIn: true })
      try {
        const reward = await checkIn()
        if (!isGone) tellGain('签到', reward)
      } catch (error) {
        if (isGone) return
        tellFailure(error, '签到失败，请稍后重试', refuse)
        if (isRefusal(error)) void energyOverview.refresh()
      } finally {
        state.patch({ checkingIn: false })
      }
    },
  }
}

/** The user's exchange and check-in. They continue after the page is closed, and the next visit shows them. */
export const energyCentreState = perUser(createEnergyCentre)
