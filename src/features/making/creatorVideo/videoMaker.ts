import { ApiException, hasCode } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, readInt, readText } from '@/core/json'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showInsufficientCoinsSheet } from '@/shared/coinShortage'
import { energyOverview, followBalances } from '@/shared/energy'
import { followRecord } from '@/shared/followRecord'
import { failUnclear, isLost, isRefusal, type OutboxEntry, outboxFor, tellUnheardRefusal } from '@/shared/outbox'
import { createLostOrders, isTaskActive, sendOrder, takeLostOrder } from '@/shared/paidTasks'
import { createPictureField } from '@/shared/pictureField'
import { openRechargeIfAvailable } from '@/shared/recharge'
import { typedLines } from '@/shared/talk/typedLines'
import { showSnack, tellFailure } from '@/ui/feedback'
import { fetchVideoPrice, fetchVideoTask, fetchVideoTasks, saveVideo, submitVideoTask } from './api'
import { addMotion, type VideoPrice, type VideoTask } from './videoTask'

const clips = outboxFor('clip', { endsWithRefusal: true, isMeantOnce: true })

/** Texts that didn't become a clip. They are shown again when the page opens with the same picture. */
const unsentWords = typedLines('clip')
/** The URL of the picture that the user has chosen on a page that was opened without one. */
const unsentPictures = typedLines('clip picture')

type Clips = readonly VideoTask[]

/** The user's clips. Unfinished ones are checked regularly, and when one has ended, the whole list is loaded again. */
function followClips(page: Pick<Page, 'alive' | 'onClose'>, onEnd: (task: VideoTask) => void) {
  let wantsAll = true
  const followed = followRecord<Clips>(page, {
    async load(shown = []) {
      const active = shown.filter(isTaskActive)
      if (!wantsAll && active.length > 0) {
        // if one of them can't be loaded, the whole list is loaded instead
        const answers = await Promise.all(active.map(({ id }) => fetchVideoTask(id))).catch(() => [])
        const fresh = new Map(answers.map((task) => [task.id, task]))
        // only the status is used: a single task may come without its pictures
        const follow = (task: VideoTask) => ({ ...task, status: fresh.get(task.id)?.status ?? task.status })
        if (fresh.size > 0 && answers.every(isTaskActive)) return shown.map(follow)
      }
      const all = await fetchVideoTasks()
      wantsAll = false
      return all
    },
    nextLook: (all) => (all.some(isTaskActive) ? 5000 : undefined),
  })
  let active = new Set<string>()
  followed.state.watch(({ value = [] }) => {
    const ended = value.filter((task) => active.has(task.id) && !isTaskActive(task))
    active = new Set(value.filter(isTaskActive).map(({ id }) => id))
    for (const task of ended) onEnd(task)
  })
  /** Makes the next check load the whole list, which includes clips that were ordered elsewhere. */
  const wantAll = () => {
    wantsAll = true
  }
  return { ...followed, wantAll }
}

/** Returns the ids of the clips that existed before the order. Undefined if the list wasn't loaded at that time. */
const knownBefore = ({ details: { known } }: OutboxEntry): string[] | undefined =>
  Array.isArray(known) ? known.map((id) => readText(id)) : undefined

const lostClips = createLostOrders(
  clips,
  () => fetchVideoTasks().catch(failUnclear),
  (order, { id, sourceUrl }) => sourceUrl === order.details.picture && knownBefore(order)?.includes(id) === false,
)

/** Lets the user make a clip from a picture, which costs coins, and save it. */
export function createVideoMaker(page: Pick<Page, 'alive' | 'onClose'>, firstPicture = '') {
  const price = asyncHolder(fetchVideoPrice)
  followBalances(page, () => ({ coins: price.state.get().value?.coins }), price.renewQuietly)
  const picture = createPictureField(page, { url: firstPicture.trim(), pick: { maxWidth: 1536, quality: 92 } })
  const unsent = unsentWords.of(firstPicture.trim())
  const prompt = stateHolder(unsent.get())
  const unsentPicture = firstPicture.trim() ? undefined : unsentPictures.of('')
  const takePicture = (url?: string) => url && url !== picture.state.get().url && picture.set(url)
  takePicture(unsentPicture?.get())
  const keep = () => {
    unsent.set(prompt.get())
    unsentPicture?.set(picture.state.get().url)
  }
  // after a restart, stored texts are only available a moment later
  page.onClose(unsent.watch((text) => text && prompt.set(text)))
  if (unsentPicture) page.onClose(unsentPicture.watch(takePicture))
  prompt.watch(keep)
  picture.state.watch(keep)
  /** The clip that is shown instead of the form. */
  const chosenId = stateHolder<string | undefined>(undefined)
  const savingId = stateHolder<string | undefined>(undefined)
  /** The clip that was ordered with the form's text and picture. */
  let orderedId: string | undefined
  const all = followClips(page, (task) => {
    // the price was refunded
    if (task.status !== 'succeeded') void Promise.all([price.refresh(), energyOverview.refresh()])
    else if (task.id === chosenId.get()) haptic('medium')
  })
  const refresh = () => {
    all.wantAll()
    return Promise.all([price.refresh(), all.refresh()])
  }
  const isEmpty = () => !picture.state.get().shown && !prompt.get() && !chosenId.get()

  /**
   * For orders whose answer got lost: shows the clip if there is one. Otherwise, puts text and picture back into the
   * form.
   */
  async function findLost() {
    await Promise.all([refresh(), clips.ready()])
    // after a failure, the next visit tries again
    const [found] = await lostClips.settleFirst(() => page.alive).catch(() => [])
    if (!page.alive) return
    // after a reload in the middle of an order, it may only have arrived by now
    if (found && !all.state.get().value?.some(({ id }) => id === found.id)) await refresh()
    if (found && found.sourceUrl === firstPicture.trim()) unsent.set('')
    if (found && isEmpty()) chosenId.set(found.id)
    else if (found) showSnack('上次的动态图已经提交成功，可在“我的动态图”中查看')
    const lost = isEmpty() && (await takeLostOrder(clips, ''))
    if (!lost) return
    prompt.set(lost.text)
    picture.set(readText(lost.details.picture))
  }
  void findLost()

  /**
   * Throws if an earlier order with the same picture has become a clip after all. Because its answer got lost, the user
   * may just have changed the text, and doesn't want to pay for both.
   */
  async function refuseSecond(sourceUrl: string, key: string) {
    const isEarlier = (entry: OutboxEntry) => entry.key !== key && entry.details.picture === sourceUrl
    const [made] = await lostClips.settleFirst(isEarlier)
    if (made) throw new ApiException('上次的动态图已经提交成功，这次没有再扣费。还要再做一个，请再点一次')
  }

  async function order(sourceUrl: string): Promise<VideoTask | undefined> {
    const words = prompt.get().trim()
    const key = `${sourceUrl}\n${words}`
    const again = clips.state.get().find((entry) => isLost(entry) && entry.key === key)
    // a repeated order uses the ids of the first attempt: its clip may already be in the list, and still counts as new
    const known = again ? knownBefore(again) : all.state.get().value?.map(({ id }) => id)
    const draft = { place: '', key, text: words, details: { picture: sourceUrl, known } }
    const before = new Set(known)
    const isNew = (task: VideoTask) => task.sourceUrl === sourceUrl && isTaskActive(task) && !before.has(task.id)
    const send = async () => {
      await refuseSecond(sourceUrl, key)
      // from now on, the order keeps the text and the picture
      unsent.set('')
      unsentPicture?.set('')
      const request = (id: string) => submitVideoTask(sourceUrl, words, id)
      const { task } = await sendOrder(clips, draft, request, ({ id }) => before.has(id))
      return [task, ...(all.state.get().value ?? []).filter(({ id }) => id !== task.id)]
    }
    all.wantAll()
    const answer = await all.command('order', send, (now) => now.some(isNew))
    const lost = clips.state.get().find((entry) => entry.key === key)
    if (answer && lost) await clips.settle(lost.id)
    return answer?.find(isNew) ?? answer?.[0]
  }

  /** Returns whether there is a clip to show. */
  async function submit(): Promise<boolean> {
    const isShort = (balance?: VideoPrice) => balance !== undefined && balance.coins < balance.cost
    // the user may have got coins since, so the balance is loaded again before it counts as too low
    if (isShort(price.state.get().value)) await price.refresh()
    const { url, uploading } = picture.state.get()
    if (!url || uploading || all.state.get().busy || !page.alive) return false
    // without a known balance, the order is sent anyway: the service checks it, too
    const { value: known } = price.state.get()
    if (known && isShort(known)) {
      const action = { label: '去充值', onTap: () => void openRechargeIfAvailable(page).then(price.refresh) }
      showSnack(`铜币不足，本次需要 ${known.cost} 铜币`, { action })
      return false
    }
    try {
      const task = await order(url)
      void energyOverview.refresh()
      if (!task) return false
      if (known) price.set({ ...known, coins: known.coins - known.cost })
      // an earlier attempt may already have paid for the clip
      void price.renewQuietly()
      chosenId.set(task.id)
      orderedId = task.id
      haptic('medium')
      return true
    } catch (error) {
      // a page that opens with a picture doesn't take its text from a failed order
      if (firstPicture) unsent.set(prompt.get())
      const reason = error instanceof Error ? error.message : ''
      if (page.alive) {
        void price.refresh()
        if (hasCode(error, 40203)) void showInsufficientCoinsSheet(page, reason)
        else tellFailure(error, '提交失败，请重试')
      } else if (isRefusal(error)) tellUnheardRefusal({ text: prompt.get(), reason }, '动态图没有开始生成')
      return false
    }
  }

  async function save({ id }: VideoTask): Promise<void> {
    if (savingId.get()) return
    savingId.set(id)
    try {
      await saveVideo(id)
      all.set((all.state.get().value ?? []).map((task) => (task.id === id ? { ...task, isSaved: true } : task)))
      showSnack('已保存到素材库，创建智能体时可以直接选用')
    } catch (error) {
      tellFailure(error, '保存失败')
    } finally {
      savingId.set(undefined)
    }
  }

  return {
    price: price.state,
    picture,
    prompt: prompt as Watchable<string>,
    clips: all.state,
    chosenId: chosenId as Watchable<string | undefined>,
    savingId: savingId as Watchable<string | undefined>,
    refresh,
    submit,
    save,
    describe: prompt.set,
    addMotion(motion: string) {
      haptic('selection')
      prompt.set((text) => addMotion(text, motion))
    },
    choose({ id }: VideoTask) {
      haptic('selection')
      chosenId.set(id)
    },
    /** Shows the form again. Its text and picture are kept if they were never ordered, or if their clip has failed. */
    startAnew() {
      const ordered = all.state.get().value?.find(({ id }) => id === orderedId)
      if (ordered && (isTaskActive(ordered) || ordered.status === 'succeeded')) {
        picture.set('')
        prompt.set('')
      } else keep()
      orderedId = undefined
      chosenId.set(undefined)
      void price.refresh()
    },
    takeMaterial(answer: unknown) {
      const material = asJsonObject(answer) ?? {}
      const isMoving = readInt(material.type) !== 0
      const url = readText(isMoving ? material.avatar_url : material.url)
      if (!url) return
      picture.set(url)
      if (isMoving) showSnack('已用这个动态素材的封面图作为首帧')
    },
    takeDrawing: (url: string) => picture.set(url),
  }
}

export type VideoMaker = ReturnType<typeof createVideoMaker>
