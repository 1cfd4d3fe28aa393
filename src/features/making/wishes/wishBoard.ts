import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { haptic } from '@/platform/phone'
import { changeSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteFeatureWish, fetchFeatureWishes, supportFeatureWish, type WishQuery } from './api'
import type { FeatureWish, WishSort, WishSupport } from './wish'

/** What people wish the app to have. */
export function createWishBoard() {
  const query = stateHolder<WishQuery>({ sort: 'LATEST', category: undefined })
  const list = pagedHolder({ load: fetchFeatureWishes, keyOf: ({ id }: FeatureWish) => id, query: query.get })
  const supporting = stateHolder<ReadonlySet<string>>(new Set())

  function choose(next: Partial<WishQuery>) {
    const { sort, category } = { ...query.get(), ...next }
    if (sort === query.get().sort && category === query.get().category) return
    haptic('selection')
    query.set({ sort, category })
    // the old wishes would stand under the new name if these didn't come
    list.reset()
    void list.refresh()
  }
  /** A second try would take the support back: so after a lost answer the board itself is asked. */
  async function findSupport(wish: FeatureWish): Promise<WishSupport | undefined> {
    await list.renew({ whole: true })
    const { items, error } = list.state.get()
    if (error) throw error
    const now = items.find(({ id }) => id === wish.id)
    return now && now.isSupported !== wish.isSupported ? now : undefined
  }

  return {
    ...list,
    query: query as Watchable<WishQuery>,
    /** Ids of those that are being backed. */
    supporting: supporting as Watchable<ReadonlySet<string>>,
    chooseSort: (sort: WishSort) => choose({ sort }),
    chooseCategory: (category: string | undefined) => choose({ category }),

    async support(wish: FeatureWish): Promise<void> {
      const { id } = wish
      if (supporting.get().has(id)) return
      haptic('selection')
      supporting.set((ids) => new Set(ids).add(id))
      try {
        const { isSupported, supportCount } = await changeSurely(
          () => supportFeatureWish(id),
          () => findSupport(wish),
        )
        await list.edit((all) => all.map((one) => (one.id === id ? { ...one, isSupported, supportCount } : one)))
      } catch (error) {
        tellFailure(error, '暂时无法支持这条愿望', showToast)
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
