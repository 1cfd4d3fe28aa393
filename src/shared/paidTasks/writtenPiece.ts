import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, rememberUserPage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type FeatureOutbox, isLost, isRefusal } from '../outbox'
import { type AiPricing, aiPricing, copyPricingWith, loadBillingConfig } from '../pricing'
import { createPaidTask, isTaskActive, type Ordered, type PaidTaskRecord, type Submission } from '.'

/** The names are those of the price list. */
export type WritingFeature = 'phoneInspection' | 'impression' | 'diary' | 'conversationStory'

export const writingPriceOf = (pricing: AiPricing, feature: WritingFeature) => ({
  isOpen: pricing[`${feature}Enabled`],
  isFree: pricing[`${feature}FreeAvailable`],
  cost: pricing[`${feature}Cost`],
})

interface WritingTask extends PaidTaskRecord {
  /** The id of the written piece; may be empty. */
  readonly resultId: string
  readonly createTime: Date
}

export interface WrittenPiece {
  readonly id: string
  readonly createdAt: Date
}

/** A failure, with what "重试" needs. */
export interface WritingTrouble {
  readonly text: string
  /** Set if a finished piece couldn't be loaded. It is already paid, so it is loaded again, not ordered. */
  readonly unreadId?: string
  /** The answer got lost, so it may have been ordered. */
  readonly isUnheard?: boolean
}

interface WritingInputs<T, R> {
  readonly outbox: FeatureOutbox
  readonly agentId: string
  readonly feature: WritingFeature
  /** The piece to show; empty for the latest one. */
  readonly resultId: string
  /** The notice after a refusal if the user has left the page. */
  readonly unheard: string
  fetchTask(id: string): Promise<T | undefined>
  fetchCurrentTask(): Promise<T | undefined>
  fetchPiece(id: string): Promise<R | undefined>
  fetchLatest(): Promise<R | undefined>
  submit(requestId: string): Promise<Submission<T>>
  /** Shows the price and asks whether to pay. */
  confirm(): Promise<boolean>

  /** These functions tell the user. */
  onOrdered(as: Ordered<T>['as']): void
  onWritten(): void
  onFailed(task: T): void
  /** The order was refused, or its answer got lost. The page already shows `text`. */
  onRefused?(text: string): void
  /** There isn't enough energy. */
  onShortage(error: unknown): void
}

/**
 * Long texts that the service writes about an agent for energy. The page shows the latest one until the next one is
 * ordered and finished.
 */
export function createWriting<T extends WritingTask, R extends WrittenPiece>(
  page: Pick<Page, 'alive' | 'onClose'>,
  inputs: WritingInputs<T, R>,
) {
  const { outbox, agentId, feature, fetchPiece, fetchLatest, onOrdered, onWritten, onFailed, onRefused, onShortage } =
    inputs
  const place = `${agentId} ${feature}`
  let wantedId = inputs.resultId.trim()
  const piece = asyncHolder(() => (wantedId ? fetchPiece(wantedId) : fetchLatest()))
  const trouble = stateHolder<WritingTrouble | undefined>(undefined)
  const isReading = stateHolder(false)
  /** Price, piece and task are loaded. Before that the button could show a wrong price. */
  const isReady = stateHolder(false)
  /** False if the prices couldn't be loaded. Then the page shows the usual one, which may be wrong. */
  let isPriceKnown = false
  const findShownId = () => piece.state.get().value?.id

  /** The orders whose answers got lost. */
  const findLost = () => outbox.state.get().filter((entry) => isLost(entry) && entry.place === place)

  /** Loads and shows a finished piece. Returns whether that has worked. */
  async function readNew(id: string): Promise<boolean> {
    isReading.set(true)
    try {
      const written = id ? await fetchPiece(id) : await fetchLatest()
      if (!page.alive) return false
      if (!written) throw new Error('a finished piece is missing')
      // lost orders count as done, so that the next order is a new one
      for (const lost of findLost()) void outbox.settle(lost.id)
      wantedId = written.id
      piece.set(written)
      paid.dismiss()
      trouble.set(undefined)
      onWritten()
      return true
    } catch (error) {
      trouble.set({ text: apiErrorTextOr(error, '内容读取失败，请下拉刷新'), unreadId: id })
      return false
    } finally {
      isReading.set(false)
    }
  }
  const paid = createPaidTask<T>(page, {
    outbox,
    place,
    unheard: inputs.unheard,
    every: 4000,
    load: (running) => (running ? inputs.fetchTask(running.id) : inputs.fetchCurrentTask()),
    isShown: ({ resultId }) => resultId !== '' && resultId === findShownId(),
    onFreeTurn: (isLeft) => aiPricing.set((prices) => copyPricingWith(prices, { [`${feature}FreeAvailable`]: isLeft })),
    onEnd(task) {
      if (task.status === 'succeeded') void readNew(task.resultId)
      else if (task.status === 'failed') onFailed(task)
    },
  })
  // the task of a lost order may have been found
  paid.state.watch(({ value }) => {
    if (value && isTaskActive(value)) trouble.set(undefined)
  })

  async function refresh() {
    const before = trouble.get()
    // if a finished piece couldn't be loaded, try that again
    const read = () => (before?.unreadId === undefined ? piece.refresh() : readNew(before.unreadId))
    const [isKnown] = await Promise.all([loadBillingConfig(), read(), paid.refresh()])
    isPriceKnown = isKnown
    isReady.set(true)
    if (trouble.get() === before && !piece.state.get().error) trouble.set(undefined)
    const task = paid.state.get().value
    const isNewer = task?.status === 'succeeded' && task.resultId !== '' && task.resultId !== findShownId()
    // the piece was finished after the latest one was loaded
    if (page.alive && !wantedId && isNewer) await piece.refresh()
  }

  /** Finds the finished piece of a lost order, if the page doesn't show it yet. */
  async function findUnheard(): Promise<string | undefined> {
    await outbox.ready()
    const task = paid.state.get().value
    const isUnread = task?.status === 'succeeded' && task.resultId !== '' && task.resultId !== findShownId()
    return isUnread && findLost().length > 0 ? task.resultId : undefined
  }

  function tellRefusal(text: string, isUnheard = false) {
    trouble.set({ text, isUnheard })
    onRefused?.(text)
  }

  async function generate(): Promise<void> {
    if (isReading.get()) return
    const { unreadId } = trouble.get() ?? {}
    // first show the piece that is already paid
    if (unreadId !== undefined && (await readNew(unreadId))) return
    const unheardId = await findUnheard()
    if (unheardId) {
      await readNew(unheardId)
      return
    }
    const confirm = async () => {
      // a free turn may have been used elsewhere, so check the price again before the user agrees to it
      const isThere = rememberUserPage()
      if (!isPriceKnown || writingPriceOf(aiPricing.get(), feature).isFree) isPriceKnown = await loadBillingConfig()
      if (!page.alive || !isThere()) return false
      if (!isPriceKnown) {
        tellRefusal('价格加载失败，请稍后重试')
        return false
      }
      const shownId = findShownId()
      if (!(await inputs.confirm())) return false
      // the piece of a lost order has arrived while the dialog was open
      if (isReading.get() || findShownId() !== shownId) return false
      haptic('medium')
      wantedId = ''
      trouble.set(undefined)
      return true
    }
    try {
      const ordered = await paid.order({ key: '', confirm, send: inputs.submit })
      if (ordered && isTaskActive(ordered.task)) onOrdered(ordered.as)
    } catch (error) {
      if (isFailureTold(error)) return
      if (hasCode(error, 40201)) return onShortage(error)
      tellRefusal(apiErrorTextOr(error, '任务提交失败，请稍后重试'), !isRefusal(error))
    }
  }
  return {
    piece: piece.state,
    task: paid.state,
    isReady: isReady as Watchable<boolean>,
    /** A finished piece is being loaded. */
    isReading: isReading as Watchable<boolean>,
    trouble: trouble as Watchable<WritingTrouble | undefined>,
    refresh,
    generate,
    async retry(): Promise<void> {
      const { unreadId } = trouble.get() ?? {}
      if (unreadId === undefined) await generate()
      else await readNew(unreadId)
    },
  }
}

/** Whether to show that a task has failed: not if there is a newer piece. */
export const isFailureNews = (task: WritingTask | null | undefined, piece: WrittenPiece | undefined): boolean =>
  task?.status === 'failed' && (!piece || task.createTime > piece.createdAt)
