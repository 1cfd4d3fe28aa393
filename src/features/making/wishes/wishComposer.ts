import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { createRepeatable } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { createFeatureWish, deleteFeatureWish, fetchFeatureWishes } from './api'
import { type FeatureWish, findWishFault, type WishDraft } from './wish'

const NOTHING: WishDraft = { category: '体验优化', title: '', content: '' }

/** Outlives its sheet: what was written stays until it hangs on the board. */
export const wishComposer = perUser(() => {
  const draft = stateHolder(NOTHING)
  const isSubmitting = stateHolder(false)
  const publishing = createRepeatable<FeatureWish>()

  /** The service knows no request ids, so only the board tells whether a wish has arrived. */
  async function findWish({ title, content }: WishDraft, since: number): Promise<FeatureWish | undefined> {
    const { items } = await fetchFeatureWishes(0, { sort: 'LATEST', category: undefined })
    return items.find(
      (wish) =>
        wish.isOwn && wish.title === title && wish.content === content && (wish.createTime?.getTime() ?? 0) > since,
    )
  }

  async function publish(wish: WishDraft) {
    const key = JSON.stringify(wish)
    const since = serviceTime() - CLOCK_ERROR_MS
    // nobody can change a wish: one that hangs there after all, and was written on, gives way to the new one
    await publishing.settle(key, async (earlier) => {
      await deleteFeatureWish(earlier.id)
      return earlier
    })
    await publishing.run(
      key,
      () => createFeatureWish(wish),
      () => findWish(wish, since),
    )
  }
  return {
    draft: draft as Watchable<WishDraft>,
    isSubmitting: isSubmitting as Watchable<boolean>,
    write: draft.patch,
    /** Answers whether the wish hangs on the board. */
    async submit(): Promise<boolean> {
      if (isSubmitting.get()) return false
      const { category, title, content } = draft.get()
      const wish = { category, title: title.trim(), content: content.trim() }
      const fault = findWishFault(wish)
      if (fault) {
        showToast(fault)
        return false
      }
      isSubmitting.set(true)
      try {
        await publish(wish)
        draft.reset()
        showToast('愿望已经挂上展板')
        return true
      } catch (error) {
        tellFailure(error, '愿望没有发布，请稍后再试', showToast)
        return false
      } finally {
        isSubmitting.set(false)
      }
    },
  }
})
