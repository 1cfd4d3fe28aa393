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
  /** None: one of this kind is always worn. */
  readonly unequip?: () => Promise<void>
  readonly texts: {
    readonly bought: string
    readonly duplicate: string
    readonly buyFailed?: string
    readonly worn: (name: string) => string
    /** In place of `bought` with `worn` behind it. */
    readonly boughtAndWorn?: string
    readonly wearFailed?: string
    readonly removed?: string
    readonly removeFailed?: string
  }
  tell(text: string): void
  /** What is worn now, for the rest of the app. */
  onWorn(item: T | undefined): void
}

/** In place of an id, while what is worn is being put down. */
export const REMOVING = -1

const purchases = outboxFor('decoration', { endsWithRefusal: true })

interface WardrobeState {
  /** One thing at a time: the id of what is being bought or worn. */
  readonly busyId: number | undefined
  /** Something else is worn than at the start. */
  readonly changed: boolean
}

/** Buying, wearing and putting down of one kind of decoration. */
export function createWardrobe<T extends Decoration, C extends Catalogue<T>>(kind: WardrobeKind<T, C>) {
  const { texts, tell } = kind
  const { wearFailed = '佩戴失败，请稍后重试', buyFailed = '购买失败，请稍后重试' } = texts
  const catalogue = asyncHolder<C>(kind.load)
  const state = stateHolder<WardrobeState>({ busyId: undefined, changed: false })
  /** Also over a refresh that began before, which knows nothing of the change. */
  function show(change: (item: T) => T, energy?: number) {
    const now = catalogue.state.get().value
    if (now) catalogue.set({ ...now, items: now.items.map(change), energy: energy ?? now.energy })
  }

  /** Only one action runs; whoever taps meanwhile is not heard. */
  async function work(busyId: number, fallback: string, action: () => Promise<unknown>) {
    if (state.get().busyId !== undefined) return
    state.patch({ busyId })
    try {
      await action()
    } catch (error) {
      if (!tellEnergyShortage(error)) tellFailure(error, fallback, tell)
      // price or balance are not what the user sees: the next tap is to know them
      if (isRefusal(error)) await catalogue.refresh()
    } finally {
      state.patch({ busyId: undefined })
    }
  }

  /** When an answer was lost, the service knows what was done. */
  async function look(isIt: (item: T) => boolean): Promise<T | undefined> {
    const now = await kind.load()
    catalogue.set(now)
    return now.items.find(isIt)
  }

  /** Answers the words for it. */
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
    return changeSurely(send, async () => {
      const bought = await look(({ id, owned }) => id === item.id && owned)
      if (!bought) return undefined
      void purchases.settle(requestId)
      return { item: bought, duplicate: false, remainingEnergy: catalogue.state.get().value?.energy ?? 0 }
    })
  }

  /** Goes on when the page is left: the button promised both, and what was paid is told wherever the user is by now. */
  async function buyAndWear(item: T) {
    const { item: bought, duplicate, remainingEnergy } = await forSameUser(pay(item))
    void energyOverview.refresh()
    const owned = { ...item, ...bought, id: item.id, owned: true }
    show((one) => (one.id === item.id ? owned : one), remainingEnergy)
    const found = duplicate ? texts.duplicate : texts.bought
    tell(found)
    // What comes of the wearing is known in a moment: alone it would take these words away before anybody has read them.
    const goOn = (more: string) => tell(`${found}，${more}`)
    try {
      const worn = await wear(owned)
      if (texts.boughtAndWorn && !duplicate) tell(texts.boughtAndWorn)
      else goOn(worn)
    } catch (error) {
      // what was bought stays the user's, also when it can't be worn now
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
    wear: (item: T) => work(item.id, wearFailed, async () => tell(await wear(item))),
    buy: (item: T) => work(item.id, buyFailed, () => buyAndWear(item)),
    takeOff: () => work(REMOVING, texts.removeFailed ?? '', takeOff),
  }
}
