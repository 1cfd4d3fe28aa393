import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { haptic } from '@/platform/phone'
import { changeSurely, failUnclear, isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteFeatureWish, fetchFeatureWishes, supportFeatureWish, WISHES_PER_PAGE, type WishQuery } from './api'
import type { FeatureWish, WishSort, WishSupport } from './wish'

/** The features that users wish for. */
export function createWishBoard() {
  const query = stateHolder<WishQuery>({ sort: 'LATEST', category: undefined })
  const list = pagedHolder({ load: fetchFeatureWishes, keyOf: ({ id }: FeatureWish) => id, query: query.get })
  const supporting = stateHolder<ReadonlySet<string>>(new Set())

  function choose(next: Partial<WishQuery>) {
    const { sort, category } = { ...query.get(), ...next }
    if (sort === query.get().sort && category === query.get().category) return
    haptic('selection')
    query.set({ sort, category })
    // empties the list: if loading fails, it must not show the old wishes for the new choice
    list.reset()
    void list.refresh()
  }
  /**
   * Wishes for which it is unknown whether the user's support has arrived. The next tap checks that first, because
   * sending the request again could take the support back.
   */
  const doubtful = new Set<string>()

  /**
   * Returns the wish if the user's support has changed. This doesn't use the list, which may show another category by
   * now.
   */
  async function findSupport(wish: FeatureWish, wanted: WishQuery, pages: number): Promise<WishSupport | undefined> {
    for (let page = 0; page < pages; page++) {
      const { items, hasMore } = await fetchFeatureWishes(page, wanted)
      const now = items.find(({ id }) => id === wish.id)
      if (now || !hasMore) return now && now.isSupported !== wish.isSupported ? now : undefined
    }
    return undefined
  }
  async function changeSupport(wish: FeatureWish): Promise<WishSupport> {
    const wanted = query.get()
    // new wishes may have moved this one to the next page
    const pages = Math.ceil(list.state.get().items.length / WISHES_PER_PAGE) + 1
    const look = () => findSupport(wish, wanted, pages)
    const found = doubtful.has(wish.id) && (await look().catch(failUnclear))
    return found || changeSurely(() => supportFeatureWish(wish.id), look)
  }

  return {
    ...list,
    query: query as Watchable<WishQuery>,
    /** Ids of the wishes for which a request is running. */
    supporting: supporting as Watchable<ReadonlySet<string>>,
    chooseSort: (sort: WishSort) => choose({ sort }),
    chooseCategory: (category: string | undefined) => choose({ category }),

    async support(wish: FeatureWish): Promise<void> {
      const { id } = wish
      if (supporting.get().has(id)) return
      haptic('selection')
      supporting.set((ids) => new Set(ids).add(id))
      try {
        const { isSupported, supportCount } = await changeSupport(wish)
        doubtful.delete(id)
        await list.edit((all) => all.map((one) => (one.id === id ? { ...one, isSupported, supportCount } : one)))
      } catch (error) {
        if (!isRefusal(error)) doubtful.add(id)
        tellFailure(error, '暂时无法支持这条愿望', showToast)
        // the wish may have been deleted or fulfilled
        void list.renew({ whole: true, quietly: true })
      } finally {
        supporting.set((ids) => new Set([...ids].filter((other) => other !== id)))
      }
    },
    async remove({ id }: FeatureWish): Promise<void> {
      try {
        await deleteFeatureWish(id)
        await list.edit((all) => all.filter((one) => one.id !== id))
        showToast('愿望已从展板移除')
      } catch (error) {
        tellFailure(error, '愿望删除失败', showToast)
      }
    },
  }
}

export type WishBoard = ReturnType<typeof createWishBoard>
