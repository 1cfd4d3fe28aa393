import { afterPaint } from '@/core/afterPaint'
import { ApiException, apiErrorTextOr } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type AgentDetail, fetchAgentInfo, openLiveRoom, parseAgentDetail, startAgentCard } from '@/shared/agents'
import { equippedBubble } from '@/shared/chatBubble/equippedBubble'
import { awaitConversationChanges } from '@/shared/conversationChanges'
import { loadDisplayRules } from '@/shared/displayRules'
import type { OpenArchive } from './archivePlace'
import type { createBackgroundReply } from './backgroundReply'
import { type ChatStore, EMPTY_CHAT } from './chatStore'
import { loadCommandResults } from './commands'
import { openDelistedInstead } from './delistedAgent'
import type { ChatHistory } from './history'
import { knownAgents } from './knownAgents'
import { loadAffinity } from './loadAffinity'
import type { ChatMessage } from './records/message'
import { forceTokenBilling } from './replyOptions'
import type { SentMessages } from './sentMessages'
import { showForceTokenNoticeOnce } from './tokenNotice'

/** How long the messages wait for everything that changes their look, so that they don't change while being read. */
const RULES_MS = 1500
/** How long the agent's picture waits for the messages. Drawing both at once is faster than one after the other. */
const TOGETHER_MS = 120

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms))

/** Returns the function that loads a chat from its start. */
export function createChatLoading(
  chat: ChatStore,
  history: ChatHistory,
  background: ReturnType<typeof createBackgroundReply>,
  stopListening: () => void,
  archive: OpenArchive,
  sent: SentMessages,
) {
  const { agentId, state, page } = chat

  const fail = (errorText: string) => {
    // the agent may not be visible yet, because its picture was waiting for the messages
    chat.agent.set(knownAgents.recall(agentId))
    state.set({ ...EMPTY_CHAT, status: 'error', errorText })
  }

  /** Agents with a card type have a page of their own instead of a chat. Returns true for them. */
  async function openOtherPage(cardType: AgentDetail['cardType']): Promise<boolean> {
    if (!cardType) return false
    if (cardType === 'LIVE') openLiveRoom(agentId, { replace: true })
    else if (!(await startAgentCard(agentId, { page, replace: true })) && page.alive)
      fail('这张卡片暂时打不开，请稍后再试')
    return true
  }

  return async function loadChat(): Promise<void> {
    const isNewest = chat.beginRun()
    stopListening()
    background.stop()
    archive.forget()
    chat.older.set({ hasMoreHistory: false, hasMoreGifts: false, loadingMore: false })
    state.set(EMPTY_CHAT)
    // Request the messages together with the agent, which saves a round trip. If another page is changing the
    // conversation, wait for it: the answer would still contain deleted messages, and new ones would be deleted, too.
    const changed = awaitConversationChanges(agentId)
    const loading = changed.then(history.loadNewest)
    loading.catch(() => {})
    const asking = fetchAgentInfo(agentId)
    asking.catch(() => {})
    const kept = changed.then(() => sent.prepare())
    // These may arrive late, even after the messages were reloaded. Only another opening makes them useless.
    const isSameOpening = page.latest('loadChat')
    const rules = loadDisplayRules(agentId).then((loaded) => void (isSameOpening() && chat.displayRules.set(loaded)))
    let results: readonly ChatMessage[] = []
    const commandResults = loadCommandResults(agentId, archive).then((loaded) => {
      results = loaded
      if (isSameOpening() && state.get().status === 'success')
        for (const item of loaded) chat.settleMessage(item.id, item)
    })
    const looks = Promise.all([rules, commandResults, equippedBubble.ensure(), kept])
    try {
      const { success, data, message } = await asking
      if (!isNewest()) return
      const info = success ? asJsonObject(data) : undefined
      if (!info) {
        if (await openDelistedInstead(page, agentId)) return
        throw new ApiException((!success && message.trim()) || '智能体信息加载失败，请稍后重试')
      }
      const agent = parseAgentDetail(agentId, info)
      if (await openOtherPage(agent.cardType)) return
      knownAgents.remember(agentId, agent)
      forceTokenBilling.of(agentId).set(agent.forceTokenBilling)

      const showAgent = () => isNewest() && chat.agent.set(agent)
      const waiting = setTimeout(showAgent, TOGETHER_MS)
      const [newest] = await Promise.all([loading, Promise.race([looks, pause(RULES_MS)])]).finally(() => {
        clearTimeout(waiting)
      })
      if (!isNewest()) return
      showAgent()
      history.showNewest(newest, results)
      sent.follow()
      chat.view().scrollToNewest()
      // Draw the messages first, because each further request takes time on a slow phone.
      await new Promise<void>((done) => afterPaint(done))
      if (!isNewest()) return
      if (agent.forceTokenBilling) void showForceTokenNoticeOnce(page, agentId)
      void loadAffinity(chat)
      void sent.open().then(background.checkBackgroundReply)
    } catch (error) {
      if (!isNewest() || (await openDelistedInstead(page, agentId, error)) || !isNewest()) return
      fail(apiErrorTextOr(error, '聊天加载失败，请稍后重试'))
    }
  }
}
