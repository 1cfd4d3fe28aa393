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

  function readWish(): WishDraft {
    const { category, title, content } = draft.get()
    return { category, title: title.trim(), content: content.trim() }
  }

  async function publish(wish: WishDraft) {
    const key = JSON.stringify(wish)
    const since = serviceTime() - CLOCK_ERROR_MS
    // nobody can change a wish: one that hangs there after all, and was written on, gives way to the new one
    await publishing.settle(key, async (earlier) => {
      if (earlier.supportCount === 0) await deleteFeatureWish(earlier.id)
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
    /**
     * When its sheet opens: a wish that hangs there by now is no draft any more, and nothing is written over it. Answers
     * whether there was one.
     */
    async clearArrived(): Promise<boolean> {
      const sent = publishing.findOpen()
      if (isSubmitting.get() || sent?.key !== JSON.stringify(readWish())) return false
      isSubmitting.set(true)
      try {
        if (!(await publishing.settle(''))) return false
        draft.reset()
        showToast('上次写的愿望已经挂上展板')
        return true
      } catch (error) {
        console.debug('上次的愿望没有查到：', error)
        return false
      } finally {
        isSubmitting.set(false)
      }
    },
    /** Answers whether the wish hangs on the board. */
    async submit(): Promise<boolean> {
      if (isSubmitting.get()) return false
      const wish = readWish()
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
