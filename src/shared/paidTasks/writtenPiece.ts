import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, rememberUserPage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type FeatureOutbox, isLost, isRefusal } from '../outbox'
import { type AiPricing, aiPricing, copyPricingWith, loadBillingConfig } from '../pricing'
import { createPaidTask, isTaskActive, type Ordered, type PaidTaskRecord, type Submission } from '.'

/** Named as in the prices. */
export type WritingFeature = 'phoneInspection' | 'impression' | 'diary' | 'conversationStory'

export const writingPriceOf = (pricing: AiPricing, feature: WritingFeature) => ({
  isOpen: pricing[`${feature}Enabled`],
  isFree: pricing[`${feature}FreeAvailable`],
  cost: pricing[`${feature}Cost`],
})

interface WritingTask extends PaidTaskRecord {
  /** Of the piece that came of it; empty when the service doesn't say. */
  readonly resultId: string
  readonly createTime: Date
}

export interface WrittenPiece {
  readonly id: string
  readonly createdAt: Date
}

/** What went wrong, and what "重试" does about it. */
export interface WritingTrouble {
  readonly text: string
  /** A finished piece that couldn't be read is paid already: it is read again, not written anew. */
  readonly unreadId?: string
  /** Nobody knows whether it was ordered: that is no failure. */
  readonly isUnheard?: boolean
}

interface WritingInputs<T, R> {
  readonly outbox: FeatureOutbox
  readonly agentId: string
  readonly feature: WritingFeature
  /** A certain piece in place of the latest one; empty without a wish. */
  readonly resultId: string
  /** For the notice to somebody who has left. */
  readonly unheard: string
  fetchTask(id: string): Promise<T | undefined>
  fetchCurrentTask(): Promise<T | undefined>
  fetchPiece(id: string): Promise<R | undefined>
  fetchLatest(): Promise<R | undefined>
  submit(requestId: string): Promise<Submission<T>>
  /** Tells the price and asks. */
  confirm(): Promise<boolean>

  /** How the page says it. */
  onOrdered(as: Ordered<T>['as']): void
  onWritten(): void
  onFailed(task: T): void
  /** The order was refused, or nobody knows; `text` stands on the page already. */
  onRefused?(text: string): void
  /** Too little energy, which the page has to say by itself. */
  onShortage(error: unknown): void
}

/**
 * Something long that the service writes about an agent for energy: the latest piece is shown, the next one is ordered,
 * followed, and takes its place.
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
  /** Price, piece and task have been asked for: before that a button would name a wrong price. */
  const isReady = stateHolder(false)
  /** Without an answer the usual price is shown, which may be another one. */
  let isPriceKnown = false
  const findShownId = () => piece.state.get().value?.id

  /** Orders from here that nobody has answered. */
  const findLost = () => outbox.state.get().filter((entry) => isLost(entry) && entry.place === place)

  /** Answers whether it is shown. */
  async function readNew(id: string): Promise<boolean> {
    isReading.set(true)
    try {
      const written = id ? await fetchPiece(id) : await fetchLatest()
      if (!page.alive) return false
      if (!written) throw new Error('a finished piece is missing')
      // whatever it came of, the next order is for another one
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
  // what was lost may have been found
  paid.state.watch(({ value }) => {
    if (value && isTaskActive(value)) trouble.set(undefined)
  })

  async function refresh() {
    const before = trouble.get()
    // what was finished and couldn't be read is what the user pulls for
    const read = () => (before?.unreadId === undefined ? piece.refresh() : readNew(before.unreadId))
    const [isKnown] = await Promise.all([loadBillingConfig(), read(), paid.refresh()])
    isPriceKnown = isKnown
    isReady.set(true)
    if (trouble.get() === before && !piece.state.get().error) trouble.set(undefined)
    const task = paid.state.get().value
    const isNewer = task?.status === 'succeeded' && task.resultId !== '' && task.resultId !== findShownId()
    // it was finished between the two answers
    if (page.alive && !wantedId && isNewer) await piece.refresh()
  }

  /** What came of an order that nobody has answered, where the page shows another piece. */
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
    // paid already: nobody wants the next one before they have seen it
    if (unreadId !== undefined && (await readNew(unreadId))) return
    const unheardId = await findUnheard()
    if (unheardId) {
      await readNew(unheardId)
      return
    }
    const confirm = async () => {
      // a free turn may have been used elsewhere since: nobody agrees to one price and pays another
      const isThere = rememberUserPage()
      if (!isPriceKnown || writingPriceOf(aiPricing.get(), feature).isFree) isPriceKnown = await loadBillingConfig()
      if (!page.alive || !isThere()) return false
      if (!isPriceKnown) {
        tellRefusal('价格加载失败，请稍后重试')
        return false
      }
      const shownId = findShownId()
      if (!(await inputs.confirm())) return false
      // that of a lost order came while the question stood open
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
    /** A piece is finished and on its way to the page. */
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

/** An old failure is no news once there is a newer piece. */
export const isFailureNews = (task: WritingTask | null | undefined, piece: WrittenPiece | undefined): boolean =>
  task?.status === 'failed' && (!piece || task.createTime > piece.createdAt)
