import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { parseWhole } from '@/core/json'
import { showInsufficientCoinsSheet } from '@/shared/coinShortage'
import { isRefusal } from '@/shared/outbox'
import { showToast } from '@/ui/feedback'
import type { BagCondition } from '../records/luckyBag'
import type { BagPool } from './bagPool'
import type { LuckyBagHolder } from './luckyBag'
import type { LivingPage } from './pageTimers'

const COINS_SHORT = 40203

interface BagFields {
  /** The text in the field, like the other strings here. */
  readonly coins: string
  readonly places: number
  readonly condition: BagCondition
  readonly command: string
  readonly seconds: number
  /** The coins to add to the pool. */
  readonly refill: string
}

interface BagForm extends BagFields {
  /** The form for filling the pool is shown instead of the one for a bag. */
  readonly isFilling: boolean
  readonly isBusy: boolean
  readonly error: string
}

export const readWholeNumber = (text: string): number => parseWhole(text) ?? 0

/** The form in which the author sends a lucky bag or fills the pool that pays for it. */
export function createBagForm(page: LivingPage, pool: BagPool, bag: Pick<LuckyBagHolder, 'show' | 'shown' | 'newest'>) {
  const state = stateHolder<BagForm>({
    coins: '100',
    places: 3,
    condition: 'ANY',
    command: '',
    seconds: 60,
    refill: '500',
    isFilling: false,
    isBusy: false,
    error: '',
  })

  function complain(error: string): false {
    state.patch({ error })
    showToast(error, { place: 'centre' })
    return false
  }

  /** Runs one action at a time. After a failure, the form stays as it was filled in. */
  async function work(action: () => Promise<boolean>, fallback: string): Promise<boolean> {
    if (state.get().isBusy) return false
    state.patch({ isBusy: true, error: '' })
    try {
      return await action()
    } catch (error) {
      const reason = apiErrorTextOr(error, fallback)
      // the streamer's own bags also use the pool, so the shown number may be too high
      if (isRefusal(error)) pool.refresh()
      if (page.alive && hasCode(error, COINS_SHORT)) void showInsufficientCoinsSheet(page, reason)
      else if (!isFailureTold(error)) complain(reason)
      return false
    } finally {
      state.patch({ isBusy: false })
    }
  }

  return {
    state: state as Watchable<BagForm>,
    change: (fields: Partial<BagFields>) => state.patch({ ...fields, error: '' }),
    togglePool: () => state.set((now) => ({ ...now, isFilling: !now.isFilling, error: '' })),

    /** Returns whether the bag was sent. */
    send: () =>
      work(async () => {
        const { coins: coinsText, places, condition, command: typed, seconds } = state.get()
        const coins = readWholeNumber(coinsText)
        if (coins < 1) return complain('先填福袋金额')
        const left = await pool.readCoins(coins)
        if (left < coins) return complain(`福袋池只剩 ${left} 铜币，先充值`)
        const command = condition === 'COMMAND' ? typed.trim() : undefined
        if (command === '') return complain('口令类福袋要填口令')
        const sent = await pool.send({ coins, places, condition, command, seconds })
        // the room also reports the bag, and may have been faster
        if (sent && sent.id !== bag.newest()?.id) bag.show(sent)
        else if (sent && !bag.shown.get()) showToast('上次的福袋已经发出并开奖，这次没有再扣铜币', { place: 'centre' })
        return true
      }, '发福袋失败'),

    fill: () =>
      work(async () => {
        const coins = readWholeNumber(state.get().refill)
        if (coins < 1) return complain('先填充值金额')
        const { remainingCoins, isEarlier } = await pool.fill(coins)
        state.patch({ isFilling: false })
        const rest = remainingCoins === undefined ? '' : `，剩余 ${remainingCoins} 铜币`
        const told = isEarlier ? `上次充值的 ${coins} 铜币已经到账，这次没有再付款` : `已充入福袋池${rest}`
        showToast(told, { place: 'centre' })
        return true
      }, '充值失败'),
  }
}
