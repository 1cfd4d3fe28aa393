import { parseWhole } from '@/core/json'
import { fetchContextEstimate } from './api'
import { billingKey } from './billing'
import { chatModelsStatus, findSelectedModel, selectedModelId } from './chatModels'
import type { ChatStore } from './chatStore'
import { contextEstimate } from './contextUsage'
import { memoryRoundsForSend, thinkingForSend, tokenBilled } from './replyOptions'

const PAUSE_MS = 600

/** Keeps the estimate of what the next reply will cost up to date. The chat never waits for it. */
export function createEstimating({ agentId, state, page }: ChatStore) {
  const estimate = contextEstimate.of(agentId)
  let timer: ReturnType<typeof setTimeout> | undefined
  let newest = 0
  /** An update was skipped, because the chat was loading or a reply was being written. */
  let isMissed = false

  const fail = () => estimate.set({ loading: false, failed: true })

  async function refreshContextEstimate(): Promise<void> {
    const { status, busy } = state.get()
    isMissed = status !== 'success' || busy
    if (isMissed) return
    const modelId = selectedModelId.get()
    const modelNumber = parseWhole(modelId)
    if (!findSelectedModel() || modelNumber === undefined) {
      if (chatModelsStatus.get() === 'error') fail()
      return
    }
    const mine = ++newest
    const key = billingKey.of(agentId).get()
    estimate.patch({ loading: true })
    try {
      const usage = await fetchContextEstimate({
        agentId,
        modelNumber,
        thinking: thinkingForSend(modelId),
        memoryRounds: memoryRoundsForSend(agentId),
      })
      if (mine === newest) estimate.set({ usage, loading: false, failed: false, key })
    } catch (error) {
      console.debug('上下文长度预估失败（不影响聊天）:', error)
      if (mine === newest) fail()
    }
  }

  /** Several changes in a row cause only one request. */
  function scheduleContextEstimate(delay = PAUSE_MS) {
    clearTimeout(timer)
    timer = setTimeout(() => void refreshContextEstimate(), delay)
  }

  let seen = ''
  const stops = [
    billingKey.of(agentId).watch(() => scheduleContextEstimate()),
    state.watch(({ status, busy, messages }) => {
      const now = `${status}|${busy}|${messages[0]?.id ?? ''}`
      if (now === seen) return
      seen = now
      if (status === 'success' && !busy && (isMissed || tokenBilled.of(agentId).get())) scheduleContextEstimate()
    }),
  ]
  page.onClose(() => {
    clearTimeout(timer)
    newest++
    for (const stop of stops) stop()
    // a running request no longer counts, so the next opening must not show it as loading
    estimate.patch({ loading: false })
  })

  return { scheduleContextEstimate }
}
