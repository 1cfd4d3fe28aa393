import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { CLOCK_ERROR_MS } from '@/core/signing'
import { createRepeatable, type OpenRequest } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast, tellFailure } from '@/ui/feedback'
import { createFeatureWish, deleteFeatureWish, fetchFeatureWishes } from './api'
import { type FeatureWish, findWishFault, type WishDraft } from './wish'

const NOTHING: WishDraft = { category: '体验优化', title: '', content: '' }

/** The name under which the wish is stored on the device. */
const PLACE = 'wish'

interface KeptWish {
  readonly draft: WishDraft
  readonly sent?: OpenRequest | undefined
}

const wishIn = ({ key }: OpenRequest) => JSON.parse(key) as WishDraft

/** Whether the user is still writing the last wish: the new text contains its title or its description. */
const isContinued = (last: WishDraft, { title, content }: WishDraft) =>
  title.includes(last.title) || content.includes(last.content)

/** The wish that the user is writing. It is stored on the device until it has been published. */
export const wishComposer = perUser(() => {
  const left = JSON.parse(unsavedTexts.read(PLACE) ?? '{}') as Partial<KeptWish>
  const draft = stateHolder(left.draft ?? NOTHING)
  const isSubmitting = stateHolder(false)
  const publishing = createRepeatable<FeatureWish>()

  /**
   * Looks for a wish on the board. The service doesn't know request ids, so only this shows whether the wish has
   * arrived.
   */
  async function findWish(sent: OpenRequest): Promise<FeatureWish | undefined> {
    const { title, content } = wishIn(sent)
    const since = (sent.since ?? 0) - CLOCK_ERROR_MS
    const { items } = await fetchFeatureWishes(0, { sort: 'LATEST', category: undefined })
    return items.find(
      (wish) =>
        wish.isOwn && wish.title === title && wish.content === content && (wish.createTime?.getTime() ?? 0) > since,
    )
  }

  function keep() {
    const now: KeptWish = { draft: draft.get(), sent: publishing.findOpen() }
    if (now.draft.title || now.draft.content) unsavedTexts.keep(PLACE, JSON.stringify(now))
    else unsavedTexts.drop(PLACE)
  }
  function clear() {
    draft.set(NOTHING)
    keep()
  }
  publishing.onChange(keep)
  const { sent } = left
  if (sent) publishing.resume(sent, () => createFeatureWish(wishIn(sent)), findWish)

  function readWish(): WishDraft {
    const { category, title, content } = draft.get()
    return { category, title: title.trim(), content: content.trim() }
  }

  async function publish(wish: WishDraft) {
    // wishes can't be changed: if an earlier version has been published after all, it is deleted, unless others support
    // it
    const replace = async ({ id, supportCount }: FeatureWish) => {
      if (supportCount === 0) await deleteFeatureWish(id)
      return undefined
    }
    await publishing.save(JSON.stringify(wish), replace, () => createFeatureWish(wish), findWish)
  }
  return {
    draft: draft as Watchable<WishDraft>,
    isSubmitting: isSubmitting as Watchable<boolean>,
    write(fields: Partial<WishDraft>) {
      draft.patch(fields)
      const sent = publishing.findOpen()
      // the user has started another wish
      if (sent && !isContinued(wishIn(sent), draft.get())) publishing.forget()
      keep()
    },
    /**
     * Call this when the sheet opens. If the wish has been published after all, empties the form, so that the next wish
     * doesn't replace it. Returns whether it was published.
     */
    async clearArrived(): Promise<boolean> {
      const sent = publishing.findOpen()
      if (isSubmitting.get() || sent?.key !== JSON.stringify(readWish())) return false
      isSubmitting.set(true)
      try {
        if (!(await publishing.settle(''))) return false
        clear()
        showToast('上次写的愿望已经挂上展板')
        return true
      } catch (error) {
        console.debug('上次的愿望没有查到：', error)
        return false
      } finally {
        isSubmitting.set(false)
      }
    },
    /** Returns whether the wish was published. */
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
        clear()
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
