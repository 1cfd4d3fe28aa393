import { ApiException, apiErrorTextOr, isFailureTold, isPhoneBindRequired, phoneBindMessage } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { parseWhole } from '@/core/json'
import { prompts } from '@/core/prompts'
import { haptic } from '@/platform/phone'
import { isRestrictionError } from '@/shared/accountWarnings'
import { checkConversationSummary } from '@/shared/archives'
import { isAgentDelistedError } from '@/shared/delistedChats'
import { showEnergyShortNotice } from '@/shared/energyShortage'
import { isRefusal, type Line, type OutboxEntry, UnclearAnswerError } from '@/shared/outbox'
import { showSnack } from '@/ui/feedback'
import { openReplyStream, type ReplyRequest, requestReply } from './api'
import type { OpenArchive } from './archivePlace'
import {
  chatModelsStatus,
  findSelectedModel,
  refreshChatModels,
  selectedModelId,
  showModelUnavailableNotice,
  showNoModelNotice,
} from './chatModels'
import type { ChatStore } from './chatStore'
import { handleDelistedAgent } from './delistedAgent'
import { fittingRounds } from './longMemoryPlan'
import { affinityFromPayload } from './records/affinity'
import { type ChatMessage, makeMessage, parseChatReply } from './records/message'
import { isEnergyShort, isModelUnavailableError } from './replyFailures'
import { longReply, replyEnergyCost, streamReplies, thinkingForSend } from './replyOptions'
import { draftAgain, draftReply, replyId, replyOutbox, sentId } from './replyOutbox'
import { consumeReplyStream } from './replyStream'
import type { SentMessages } from './sentMessages'

/**
 * How long a request stays open after the user has left. The service continues without it, but must have received the
 * whole message, which can take a while on a slow connection.
 */
const LEAVING_MS = 10_000

/** Sends the user's messages and brings the replies into the timeline. */
export function createMessageSender(
  chat: ChatStore,
  /** Resolves when the settings that requests depend on have been loaded. Never rejects. */
  settled: () => Promise<unknown>,
  archive: OpenArchive,
  sent: SentMessages,
  /** Called when a reply has ended, also after a failure. */
  onIdle: () => void,
) {
  const { agentId, state, input } = chat
  const preparing = stateHolder(false)
  /** The id of the request whose reply this page shows. */
  let listeningTo: string | undefined

  const leave = (id: string | undefined) => {
    if (id) setTimeout(() => replyOutbox.hangUp(id), LEAVING_MS)
  }
  chat.page.onClose(() => {
    leave(listeningTo)
    listeningTo = undefined
  })

  const isFree = () => chat.page.alive && !preparing.get() && !state.get().busy && state.get().status === 'success'

  /** Returns false if nothing can be sent now. */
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
    // The user has changed the text meanwhile, so it isn't finished yet.
    if (input.get().trim() !== text) return
    haptic('medium')
    input.set('')
    chat.closePanels()
    chat.view().blurInput()
    await ask(text)
  }

  /** Asks the agent for one more reply, without a new message. */
  async function continueReply(): Promise<void> {
    if (!isFree() || !(await prepare())) return
    haptic('medium')
    chat.closePanels()
    chat.view().blurInput()
    await ask()
  }

  /** `again` is the entry of a failed message that is sent again. */
  async function ask(text = '', again?: OutboxEntry): Promise<void> {
    chat.setBusy(true)
    const fresh = draftReply(state.get().messages, archive.place(), text, chat.nextTime())
    const known = again ?? sent.find(({ key }) => key === fresh.key)
    const draft = known ? { ...fresh, ...draftAgain(known, state.get().messages) } : fresh
    let mine = ''
    let isAnswered = false
    try {
      await replyOutbox.send(draft, async (entry, line) => {
        mine = entry.id
        // The page may have been closed while the entry was being stored.
        if (chat.page.alive) listeningTo = mine
        else leave(mine)
        sent.beginLive(mine)
        chat.view().scrollToNewest()
        const placeholder = makeMessage({ id: replyId(entry), role: 'ai', typing: true, createdAt: chat.nextTime() })
        const reply = await fetchReply(buildRequest(entry), placeholder, line)
        isAnswered = true
        if (listeningTo === mine) showReply(placeholder, reply)
      })
      if (text && chat.page.alive) void checkSummaryAfterReply()
    } catch (error) {
      if (listeningTo === mine && isRefusal(error)) tellRefusal(error, text)
    }
    if (listeningTo !== mine) return
    listeningTo = undefined
    sent.endLive(isAnswered)
    if (!sent.isWaiting()) chat.setBusy(false)
    onIdle()
  }

  function showReply(placeholder: ChatMessage, reply: ChatMessage) {
    const wasKnown = state.get().messages.some(({ id }) => id === reply.id)
    chat.replaceMessage(placeholder.id, { ...reply, createdAt: chat.nextTime() })
    // The message was already answered earlier, so the history contains it, too.
    if (wasKnown) void sent.fetchAnswers()
  }

  /** Uses the current model and settings, also for messages that are sent again. */
  function buildRequest({ id, text }: OutboxEntry): ReplyRequest {
    const modelId = selectedModelId.get()
    return {
      agentId,
      content: text || undefined,
      modelNumber: parseWhole(modelId) ?? Number.NaN,
      thinking: thinkingForSend(modelId),
      longReply: longReply.get(),
      memoryRounds: fittingRounds(agentId),
      requestId: id,
    }
  }

  async function fetchReply(
    asked: ReplyRequest,
    placeholder: ChatMessage,
    { signal, heard }: Line,
  ): Promise<ChatMessage> {
    if (Number.isNaN(asked.modelNumber)) throw new ApiException('当前没有可用模型，请稍后重试')
    const startedAt = Date.now()
    const isListening = () => listeningTo === asked.requestId && !signal.aborted
    if (streamReplies.get())
      return consumeReplyStream(openReplyStream(asked, signal), {
        startedAt,
        heard,
        show(content) {
          if (isListening()) chat.replaceMessage(placeholder.id, { ...placeholder, content })
        },
        applyAffinity(affinity) {
          if (isListening()) chat.affinity.set(affinity)
        },
      })
    const data = await requestReply(asked, signal)
    const reply = parseChatReply(data, startedAt)
    if (!reply.content.trim()) throw new UnclearAnswerError('回复生成失败，请重试')
    const affinity = affinityFromPayload(data)
    if (affinity && isListening()) chat.affinity.set(affinity)
    return reply
  }

  async function checkSummaryAfterReply() {
    try {
      await checkConversationSummary(await archive.conversationId())
    } catch {
      // It is checked again after the next reply.
    }
  }

  function tellRefusal(error: unknown, text: string) {
    if (!isEnergyShort(error)) return reportReplyFailure(chat, error, text ? '发送失败' : '请求失败')
    if (text) chat.view().focusInput()
    showEnergyShortNotice(replyEnergyCost(agentId))
  }

  const findUnsent = ({ id }: ChatMessage) =>
    sent.find((entry) => entry.state === 'undelivered' && [sentId(entry), replyId(entry)].includes(id))

  async function sendAgain(message: ChatMessage): Promise<void> {
    if (!isFree() || !(await prepare())) return
    const entry = findUnsent(message)
    if (entry) await ask(entry.text, entry)
  }

  return {
    preparing,
    sendMessage,
    continueReply,
    sendAgain,
    takeBack(message: ChatMessage) {
      const entry = findUnsent(message)
      if (entry) chat.returnText(replyOutbox.take(entry.id)?.text ?? '')
    },
    /** Call this before the chat is loaded again. The reply that is being written is no longer shown. */
    stopListening() {
      const id = listeningTo
      listeningTo = undefined
      if (!id) return
      sent.beginLive('')
      replyOutbox.hangUp(id)
    },
  }
}

/** Tells the user why there is no reply, unless that has already happened elsewhere. */
export function reportReplyFailure(chat: ChatStore, error: unknown, what: string) {
  if (isAgentDelistedError(error)) return void handleDelistedAgent(chat, error)
  if (isFailureTold(error) || isRestrictionError(error)) return
  if (isPhoneBindRequired(error)) {
    prompts.bindPhone(phoneBindMessage(error instanceof ApiException ? error.data : undefined))
    return
  }
  if (isModelUnavailableError(error)) return showModelUnavailableNotice(error)
  showSnack(`${what}：${apiErrorTextOr(error, '请稍后重试')}`, { seconds: 3 })
}
