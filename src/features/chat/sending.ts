import { ApiException, isPhoneBindRequired, phoneBindMessage } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { parseWhole } from '@/core/json'
import { prompts } from '@/core/prompts'
import { haptic } from '@/platform/phone'
import { isRestrictionError } from '@/shared/notices'
import { showEnergyShortNotice, showInAppBanner, showSnack } from '@/ui/feedback'
import { checkConversationSummary, openReplyStream, type ReplyRequest, requestReply } from './api'
import {
  chatModelsStatus,
  findSelectedModel,
  refreshChatModels,
  selectedModelId,
  showModelUnavailableNotice,
  showNoModelNotice,
} from './chatModels'
import { handleDelistedAgent } from './delistedAgent'
import type { ChatHistory } from './history'
import type { OpenedChat } from './openedChat'
import { affinityFromPayload } from './records/affinity'
import { type ChatMessage, makeMessage, parseChatReply } from './records/message'
import { repeatableRequest } from './repeatableRequest'
import {
  InsufficientEnergyError,
  isAgentDelistedError,
  isModelUnavailableError,
  isUnanswered,
  StreamInterruptedError,
} from './replyFailures'
import { longReply, memoryRoundsForSend, replyEnergyCost, streamReplies, thinkingForSend } from './replyOptions'
import { consumeReplyStream } from './replyStream'
import type { UnsentMessages } from './unsentMessages'

/** What stands in the timeline for a reply that was asked for. */
interface Asked {
  /** The user's own words; without them the agent goes on by itself. */
  readonly sent?: ChatMessage
  readonly placeholder: ChatMessage
}

const idsOf = ({ sent, placeholder }: Asked) => [placeholder.id, ...(sent ? [sent.id] : [])]

/** Sends the user's messages and brings the replies into the timeline. */
export function createSending(
  chat: OpenedChat,
  /** Resolves when the settings that a request depends on have been read; never rejects. */
  settled: () => Promise<unknown>,
  history: ChatHistory,
  unsent: UnsentMessages,
  /** Runs when a reply has ended, in whatever way. */
  onIdle: () => void,
) {
  const { agentId, state, input } = chat
  const requests = { send: repeatableRequest(), continue: repeatableRequest() }
  const preparing = stateHolder(false)
  let running: AbortController | undefined

  chat.page.onClose(() => running?.abort())

  const isFree = () => chat.page.alive && !preparing.get() && !state.get().busy && state.get().status === 'success'

  /** False when nothing can be sent now. */
  async function prepare(): Promise<boolean> {
    preparing.set(true)
    await settled()
    if (chatModelsStatus.get() === 'error' && !findSelectedModel()) await refreshChatModels()
    preparing.set(false)
    if (!isFree()) return false
    if (findSelectedModel()) return true
    if (chatModelsStatus.get() === 'error') showSnack('聊天模型加载失败，请检查网络后重试', { seconds: 3 })
    else showNoModelNotice()
    return false
  }

  async function sendMessage(): Promise<void> {
    const text = input.get().trim()
    if (!text || !isFree() || !(await prepare())) return
    // Edited meanwhile: the user isn't done yet.
    if (input.get().trim() !== text) return
    haptic('medium')
    input.set('')
    chat.closePanels()
    chat.view().blurInput()
    await ask(text)
  }

  /** The agent writes one more reply without being asked anything. */
  async function continueReply(): Promise<void> {
    if (!isFree() || !(await prepare())) return
    haptic('medium')
    chat.closePanels()
    chat.view().blurInput()
    await ask()
  }

  async function ask(text?: string): Promise<void> {
    const request = text === undefined ? requests.continue : requests.send
    const wanted = buildRequest(text, request)
    const asked = addToTimeline(text, wanted.requestId)
    if (text !== undefined) void unsent.remember(text)

    const mine = new AbortController()
    running = mine
    try {
      const reply = await fetchReply(wanted, asked.placeholder, mine.signal)
      if (mine.signal.aborted) return
      chat.replaceMessage(asked.placeholder.id, { ...reply, createdAt: chat.nextTime() })
      request.settle()
      if (text !== undefined) {
        chat.unfinished = []
        void checkSummaryAfterReply()
      }
      if (text !== undefined) void unsent.forget(text)
    } catch (error) {
      if (mine.signal.aborted) return
      handleFailure(error, asked)
      if (text !== undefined) void (isUnanswered(error) ? unsent.doubt(text) : unsent.forget(text))
    }
    running = undefined
    chat.setBusy(false)
    onIdle()
  }

  /** Takes away what came of the first try, when the same is asked for again. */
  function clearFirstTry(ids: readonly string[]) {
    chat.removeMessages(...ids)
    chat.unfinished = chat.unfinished.filter((reply) => !reply.ids.some((id) => ids.includes(id)))
  }

  function addToTimeline(text: string | undefined, requestId: string): Asked {
    chat.setBusy(true)
    const messageId = `user_${requestId}`
    const placeholderId = text === undefined ? `typing_continue_${requestId}` : `typing_${requestId}`
    clearFirstTry([messageId, placeholderId])
    const sent =
      text === undefined
        ? undefined
        : makeMessage({ id: messageId, role: 'user', content: text, createdAt: chat.nextTime() })
    if (sent) chat.addMessage(sent)
    const placeholder = makeMessage({ id: placeholderId, role: 'ai', typing: true, createdAt: chat.nextTime() })
    chat.addMessage(placeholder)
    return { sent, placeholder }
  }

  function buildRequest(content: string | undefined, request: ReturnType<typeof repeatableRequest>): ReplyRequest {
    const modelId = selectedModelId.get()
    const thinking = thinkingForSend(modelId)
    const memoryRounds = memoryRoundsForSend(agentId)
    const isLong = longReply.get()
    return {
      agentId,
      content,
      modelNumber: parseWhole(modelId) ?? Number.NaN,
      thinking,
      longReply: isLong,
      memoryRounds,
      requestId: request.idFor(JSON.stringify([content ?? null, modelId, thinking, isLong, memoryRounds ?? null])),
    }
  }

  async function fetchReply(asked: ReplyRequest, placeholder: ChatMessage, signal: AbortSignal): Promise<ChatMessage> {
    if (Number.isNaN(asked.modelNumber)) throw new ApiException('当前没有可用模型，请稍后重试')
    const startedAt = Date.now()
    if (streamReplies.get())
      return consumeReplyStream(openReplyStream(asked, signal), {
        startedAt,
        show(content, isLast) {
          if (!signal.aborted) chat.replaceMessage(placeholder.id, { ...placeholder, content }, isLast)
        },
        applyAffinity(affinity) {
          if (!signal.aborted) chat.affinity.set(affinity)
        },
      })
    const data = await requestReply(asked, signal)
    const reply = parseChatReply(data, startedAt)
    if (!reply.content.trim()) throw new ApiException('回复生成失败，请重试')
    const affinity = affinityFromPayload(data)
    if (affinity && !signal.aborted) chat.affinity.set(affinity)
    return reply
  }

  async function checkSummaryAfterReply() {
    try {
      await checkConversationSummary(await history.resolveConversationId())
    } catch {
      // The next reply asks again.
    }
  }

  function handleFailure(error: unknown, asked: Asked) {
    if (error instanceof StreamInterruptedError) return keepPartialReply(error, asked)
    const { sent } = asked
    chat.removeMessages(...idsOf(asked))
    if (sent) chat.returnText(sent.content)
    if (error instanceof InsufficientEnergyError) {
      if (sent) chat.view().focusInput()
      showEnergyShortNotice(replyEnergyCost(agentId))
    } else reportReplyFailure(error, sent ? '发送失败' : '请求失败')
  }

  function keepPartialReply({ partialText, message }: StreamInterruptedError, asked: Asked) {
    const { sent, placeholder } = asked
    if (partialText.trim())
      chat.replaceMessage(placeholder.id, { ...placeholder, content: partialText, typing: false, incomplete: true })
    else chat.removeMessages(placeholder.id)
    if (sent) chat.unfinished = [...chat.unfinished, { text: sent.content, ids: idsOf(asked) }]
    showInAppBanner({
      title: '回复未完成',
      message: `${message}；点此重试`,
      icon: 'error_outline',
      onTap: () => void retry(asked),
    })
  }

  /** Sends the kept text itself: what the user has typed since stays in the input. */
  async function retry(asked: Asked): Promise<void> {
    const { sent } = asked
    if (!isFree() || !(await prepare())) return
    if (sent && !state.get().messages.some(({ id }) => id === sent.id)) return
    clearFirstTry(idsOf(asked))
    await ask(sent?.content)
  }

  return {
    preparing,
    sendMessage,
    continueReply,
    /** The page starts anew: the reply that is being written belongs to what it showed before. */
    cancelReply() {
      running?.abort()
      running = undefined
    },
  }
}

/** Says why no reply came. Some failures have told the user already. */
export function reportReplyFailure(error: unknown, what: string) {
  if (isAgentDelistedError(error)) return handleDelistedAgent(error)
  if (isPhoneBindRequired(error)) {
    prompts.bindPhone(phoneBindMessage(error instanceof ApiException ? error.data : undefined))
    return
  }
  if (isRestrictionError(error)) return
  if (isModelUnavailableError(error)) return showModelUnavailableNotice(error)
  showSnack(`${what}：${error instanceof Error ? error.message : String(error)}`, { seconds: 3 })
}
