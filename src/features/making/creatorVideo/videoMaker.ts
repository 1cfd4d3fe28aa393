import { ApiException, hasCode } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, readInt, readText } from '@/core/json'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showInsufficientCoinsSheet } from '@/shared/coinShortage'
import { energyOverview } from '@/shared/energy'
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

/** What was written and never became a clip is there again at the next opening with the same picture. */
const unsentWords = typedLines('clip')
/** The same for the picture that was chosen on a page without one: its address. */
const unsentPictures = typedLines('clip picture')

type Clips = readonly VideoTask[]

/** The user's clips; those that are being made are followed, and all come anew when one has ended. */
function followClips(page: Pick<Page, 'alive' | 'onClose'>, onEnd: (task: VideoTask) => void) {
  let wantsAll = true
  const followed = followRecord<Clips>(page, {
    async load(shown = []) {
      const active = shown.filter(isTaskActive)
      if (!wantsAll && active.length > 0) {
        // where one can't be told any more, the whole list tells of the others
        const answers = await Promise.all(active.map(({ id }) => fetchVideoTask(id))).catch(() => [])
        const fresh = new Map(answers.map((task) => [task.id, task]))
        // only the list is sure to tell of the pictures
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
  /** The next look brings all of them, also those that were ordered elsewhere. */
  const wantAll = () => {
    wantsAll = true
  }
  return { ...followed, wantAll }
}

/** Ids of the clips that were there before it was ordered; nothing when the list wasn't loaded. */
const knownBefore = ({ details: { known } }: OutboxEntry): string[] | undefined =>
  Array.isArray(known) ? known.map((id) => readText(id)) : undefined

const lostClips = createLostOrders(
  clips,
  () => fetchVideoTasks().catch(failUnclear),
  (order, { id, sourceUrl }) => sourceUrl === order.details.picture && knownBefore(order)?.includes(id) === false,
)

/** Sets a picture in motion, for coins: choose it, say what shall move, and keep the clip. */
export function createVideoMaker(page: Pick<Page, 'alive' | 'onClose'>, firstPicture = '') {
  const price = asyncHolder(fetchVideoPrice)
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
  // after a restart they take a moment to come back
  page.onClose(unsent.watch((text) => text && prompt.set(text)))
  if (unsentPicture) page.onClose(unsentPicture.watch(takePicture))
  prompt.watch(keep)
  picture.state.watch(keep)
  /** The clip that is shown in place of the form. */
  const chosenId = stateHolder<string | undefined>(undefined)
  const savingId = stateHolder<string | undefined>(undefined)
  const all = followClips(page, (task) => {
    // its price has come back
    if (task.status !== 'succeeded') void Promise.all([price.refresh(), energyOverview.refresh()])
    else if (task.id === chosenId.get()) haptic('medium')
  })
  const refresh = () => {
    all.wantAll()
    return Promise.all([price.refresh(), all.refresh()])
  }
  const isEmpty = () => !picture.state.get().shown && !prompt.get() && !chosenId.get()

  /** After an order whose answer got lost: shows the clip if there is one, or else gives back what was written for it. */
  async function findLost() {
    await refresh()
    // the next visit asks again
    const [found] = await lostClips.settle(() => page.alive).catch(() => [])
    if (!page.alive) return
    if (found && found.sourceUrl === firstPicture.trim()) unsent.set('')
    if (found && isEmpty()) chosenId.set(found.id)
    else if (found) showSnack('上次的动态图已经提交成功，可在“我的动态图”中查看')
    const lost = isEmpty() && (await takeLostOrder(clips, ''))
    if (!lost) return
    prompt.set(lost.text)
    picture.set(readText(lost.details.picture))
  }
  void findLost()

  /** Whoever never heard of a clip may have changed the words since, and wouldn't want to pay for both. */
  async function refuseSecond(sourceUrl: string, key: string) {
    const isEarlier = (entry: OutboxEntry) => entry.key !== key && entry.details.picture === sourceUrl
    const [made] = await lostClips.settleFirst(isEarlier)
    if (made) throw new ApiException('上次的动态图已经提交成功，这次没有再扣费。还要再做一个，请再点一次')
  }

  async function order(sourceUrl: string): Promise<VideoTask | undefined> {
    const words = prompt.get().trim()
    const key = `${sourceUrl}\n${words}`
    const again = clips.state.get().find((entry) => isLost(entry) && entry.key === key)
    // what came of the first try may stand in the list by now: the repeat leads to it, and not to a second one
    const known = again ? knownBefore(again) : all.state.get().value?.map(({ id }) => id)
    const draft = { place: '', key, text: words, details: { picture: sourceUrl, known } }
    const before = new Set(known)
    const isNew = (task: VideoTask) => task.sourceUrl === sourceUrl && isTaskActive(task) && !before.has(task.id)
    const send = async () => {
      await refuseSecond(sourceUrl, key)
      // from here on they are looked after with their order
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

  /** Answers whether there is a clip to look at. */
  async function submit(): Promise<boolean> {
    const isShort = (balance?: VideoPrice) => balance !== undefined && balance.coins < balance.cost
    // coins may have come in since: nobody hears by an old balance that they have too few
    if (isShort(price.state.get().value)) await price.refresh()
    const { url, uploading } = picture.state.get()
    if (!url || uploading || all.state.get().busy || !page.alive) return false
    // one that isn't known yet is no reason to refuse: the service looks itself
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
      // it may have been paid for by an earlier try
      void price.renewQuietly()
      chosenId.set(task.id)
      haptic('medium')
      return true
    } catch (error) {
      // a page that opens with a picture of its own takes no words from an order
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
    startAnew() {
      chosenId.set(undefined)
      picture.set('')
      prompt.set('')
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
