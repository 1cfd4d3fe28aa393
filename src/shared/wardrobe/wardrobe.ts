import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { energyOverview } from '@/shared/energy'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { changeSurely, forSameUser, isRefusal, outboxFor } from '@/shared/outbox'
import { tellFailure } from '@/ui/feedback'
import type { Catalogue, Decoration, DecorationPurchaseResult } from './records'

export interface WardrobeKind<T extends Decoration, C extends Catalogue<T>> {
  readonly name: 'frame' | 'bubble' | 'theme'
  load(): Promise<C>
  purchase(item: T, requestId: string): Promise<DecorationPurchaseResult<T>>
  equip(item: T): Promise<T>
  /** Undefined if one item of this kind is always worn. */
  readonly unequip?: () => Promise<void>
  readonly texts: {
    readonly bought: string
    readonly duplicate: string
    readonly buyFailed?: string
    readonly worn: (name: string) => string
    /** Replaces the combination of `bought` and `worn`. */
    readonly boughtAndWorn?: string
    readonly wearFailed?: string
    readonly removed?: string
    readonly removeFailed?: string
  }
  tell(text: string): void
  /** Called with the item that is now worn, to update the rest of the app. */
  onWorn(item: T | undefined): void
}

/** The value of `busyId` while the worn item is being taken off. */
export const REMOVING = -1

const purchases = outboxFor('decoration', { endsWithRefusal: true })

interface WardrobeState {
  /** The id of the item that is being bought or put on. Only one action runs at a time. */
  readonly busyId: number | undefined
  /** Whether the user has put on or taken off something since the page was opened. */
  readonly changed: boolean
}

/** Buys, puts on and takes off decorations of one kind. */
export function createWardrobe<T extends Decoration, C extends Catalogue<T>>(kind: WardrobeKind<T, C>) {
  const { texts, tell } = kind
  const { wearFailed = '佩戴失败，请稍后重试', buyFailed = '购买失败，请稍后重试' } = texts
  const catalogue = asyncHolder<C>(kind.load)
  const state = stateHolder<WardrobeState>({ busyId: undefined, changed: false })
  /** Updates the shown items. A refresh that is still running is ignored, because it may not contain the change. */
  function show(change: (item: T) => T, energy?: number) {
    const now = catalogue.state.get().value
    if (now) catalogue.set({ ...now, items: now.items.map(change), energy: energy ?? now.energy })
  }

  /** Only one action runs at a time. Further taps for the same item are ignored, for others the user is told why. */
  function canBegin(id: number): boolean {
    const { busyId } = state.get()
    if (busyId !== undefined && busyId !== id) tell('上一件还没处理好，请稍后再试')
    return busyId === undefined
  }

  async function work(busyId: number, fallback: string, action: () => Promise<unknown>) {
    if (!canBegin(busyId)) return
    state.patch({ busyId })
    try {
      await action()
    } catch (error) {
      if (!tellEnergyShortage(error)) tellFailure(error, fallback, tell)
      // the price or the balance has probably changed, so show the current ones
      if (isRefusal(error)) await catalogue.refresh()
    } finally {
      state.patch({ busyId: undefined })
    }
  }

  /** After a lost answer, finds out whether the service has carried out the request. */
  async function look(isIt: (item: T) => boolean): Promise<T | undefined> {
    const now = await kind.load()
    catalogue.set(now)
    return now.items.find(isIt)
  }

  /** Returns the message for the user. */
  async function wear(item: T): Promise<string> {
    const worn = await changeSurely(
      () => kind.equip(item),
      () => look(({ id, equipped }) => id === item.id && equipped),
    )
    kind.onWorn(worn)
    state.patch({ changed: true })
    show((one) => ({ ...one, equipped: one.id === item.id, owned: one.owned || one.id === item.id }))
    return texts.worn(worn.name || item.name)
  }

  async function pay(item: T): Promise<DecorationPurchaseResult<T>> {
    const draft = { place: kind.name, key: String(item.id) }
    let requestId = ''
    const send = () =>
      purchases.send(draft, ({ id }) => {
        requestId = id
        return kind.purchase(item, id)
      })
    const find = async () => {
      const bought = await look(({ id, owned }) => id === item.id && owned)
      if (!bought) return undefined
      void purchases.settle(requestId)
      return { item: bought, duplicate: false, remainingEnergy: catalogue.state.get().value?.energy ?? 0 }
    }
    return changeSurely(send, find, '没有收到结果，再买一次不会重复扣费')
  }

  /**
   * Continues after the page is closed, because the button has promised both. The user is told the result on any page.
   */
  async function buyAndWear(item: T) {
    const { item: bought, duplicate, remainingEnergy } = await forSameUser(pay(item))
    void energyOverview.refresh()
    const owned = { ...item, ...bought, id: item.id, owned: true }
    show((one) => (one.id === item.id ? owned : one), remainingEnergy)
    const found = duplicate ? texts.duplicate : texts.bought
    tell(found)
    // The second message would replace this one before anybody can read it, so it repeats the text.
    const goOn = (more: string) => tell(`${found}，${more}`)
    try {
      const worn = await wear(owned)
      if (texts.boughtAndWorn && !duplicate) tell(texts.boughtAndWorn)
      else goOn(worn)
    } catch (error) {
      // the user owns the item even if it can't be put on now
      tellFailure(error, wearFailed, goOn)
    }
  }

  async function takeOff() {
    if (!kind.unequip) return
    await changeSurely(kind.unequip, async () => !(await look(({ equipped }) => equipped)))
    kind.onWorn(undefined)
    state.patch({ changed: true })
    show((one) => ({ ...one, equipped: false }))
    tell(texts.removed ?? '')
  }

  return {
    catalogue,
    state: state as Watchable<WardrobeState>,
    canBegin,
    wear: (item: T) => work(item.id, wearFailed, async () => tell(await wear(item))),
    buy: (item: T) => work(item.id, buyFailed, () => buyAndWear(item)),
    takeOff: () => work(REMOVING, texts.removeFailed ?? '', takeOff),
  }
}
