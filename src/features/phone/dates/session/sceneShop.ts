/*
 * Takes a purchase in the scene from choosing an item to the updated balance. The returned
 * function opens the shop, checks the balance, asks for confirmation and passes the item to `buy`.
 * Before `buy` sends anything, it finds out what became of an earlier purchase without a clear
 * answer, so that the user doesn't pay twice. What is loaded on the way goes into the shared
 * `date` and `scene`.
 */
import type { AsyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import type { FollowedRecord } from '@/shared/followRecord'
import { microWallet } from '@/shared/microWallet'
import { awaitLanding, failUnclear } from '@/shared/outbox'
import * as api from '../api'
import type { DateExperience, DatePurchase, DateSession, DateShopItem } from '../records/session'
import { sayAtCentre } from '../say'
import { eventsSince, newEvents, placeOf } from './arrivals'
import { type DateSteps, dates } from './dateSteps'

export interface ShopDialogs {
  openShop(date: DateSession, scene: DateExperience): Promise<DateShopItem | undefined>
  confirmPurchase(item: DateShopItem, date: DateSession, balance: number): Promise<boolean>
}

interface ShopInputs {
  readonly sessionId: string
  readonly date: FollowedRecord<DateSession>
  readonly scene: AsyncHolder<DateExperience>
  readonly steps: DateSteps
  readonly dialogs: ShopDialogs
}

/** Returns a function that opens the shop. */
export function createSceneShop(
  page: Pick<Page, 'alive'>,
  { sessionId, date, scene, steps, dialogs }: ShopInputs,
): () => Promise<void> {
  /** Loads the balance again if the known one is too low. */
  async function readBalance(price: number): Promise<number> {
    const known = scene.state.get().value?.walletBalance ?? 0
    // Saves a request when the known balance is enough.
    if (known >= price) return known
    const now = await api.loadDateExperience(sessionId).catch(() => undefined)
    if (now) scene.set(now)
    // If loading fails, the old balance is used. With a price of 50 and a known 30, the user is
    // then told about 30 instead of getting an error.
    return now?.walletBalance ?? known
  }

  /** Returns a purchase that has worked although its answer got lost. Rejects if the service can't be asked. */
  async function findUnheard(code: string): Promise<DatePurchase | undefined> {
    await dates.ready()
    const place = placeOf(sessionId, 'purchase')
    // A refused purchase has bought nothing, so it needn't be looked for.
    const entry = dates.state.get().find((one) => one.place === place && one.state !== 'refused')
    if (!entry) return undefined
    // a repeat has the same id, so only another item has to wait
    if (entry.key !== code) await awaitLanding([entry])
    const loads = [api.loadDateSession(sessionId), api.loadDateExperience(sessionId)] as const
    const [now, around] = await Promise.all(loads).catch(failUnclear)
    date.set(now)
    scene.set(around)
    const news = eventsSince(entry, now).map(({ id }) => id)
    // Both the item and a new event have to match. The same item bought earlier on this date is in
    // the list, too, but its event is older than the entry.
    const bought = around.purchases.find(({ itemCode, eventId }) => itemCode === entry.key && news.includes(eventId))
    // Without this, the next purchase of the same item would count as a repeat of this one.
    if (bought) await dates.settle(entry.id)
    return bought
  }

  async function buy({ code }: DateShopItem) {
    let earlier: DatePurchase | undefined
    let isSent = false
    const bought = await steps.take({
      name: 'purchase',
      key: code,
      fallback: '场景物品购买失败',
      async find() {
        earlier = await findUnheard(code)
        // `findUnheard` has just set the date, so `take` gets a fresh one and sends nothing.
        // Undefined makes it send the purchase.
        return earlier && date.state.get().value
      },
      send(id) {
        // Until here, a new event can't come from this purchase, so `isDone` mustn't accept one.
        isSent = true
        return api.buyDateItem(sessionId, code, id)
      },
      // only one action runs at a time, so a new event must come from this purchase
      isDone: (after, before) => isSent && newEvents(after, before).length > 0,
    })
    // Runs after a failure as well, because a purchase with a lost answer may still have cost
    // something.
    void microWallet.refresh()
    // In this case `findUnheard` has already loaded the scene. Only a purchase sent just now needs
    // the refresh below.
    if (earlier) sayAtCentre(`上次的「${earlier.itemName}」已经买下，这次没有再付款`)
    else if (bought && page.alive) await scene.refresh()
  }

  return async () => {
    if (steps.isBusy()) return
    const now = steps.readDate()
    const { value } = scene.state.get()
    if (!now || !value) return
    await steps.whileShopping(async () => {
      const item = await dialogs.openShop(now, value)
      if (!item || !page.alive) return
      const balance = await readBalance(item.price)
      // `alive` is read twice because the page can be closed while the balance loads and again
      // while the question is open.
      if (page.alive && (await dialogs.confirmPurchase(item, now, balance)) && page.alive) await buy(item)
    })
  }
}
