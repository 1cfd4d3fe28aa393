import { afterPaint } from '@/core/afterPaint'
import { ApiException } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type AgentDetail, fetchModelInfo, openLiveRoom, parseAgentDetail, startAgentCard } from '@/shared/agents'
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

/** Texts should not change before the reader's eyes, but a chat doesn't wait long for its looks either. */
const RULES_MS = 1500
/** The agent's picture waits so long for the messages: one drawing for both is sooner done than two. */
const TOGETHER_MS = 120

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms))

/** Makes the action that loads a chat from its start. */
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
    // its picture may still have waited for the messages
    chat.agent.set(knownAgents.recall(agentId))
    state.set({ ...EMPTY_CHAT, status: 'error', errorText })
  }

  /** Some agents aren't talked to one to one: they have pages of their own. True when one takes the chat's place. */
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
    // Asked for together with the agent, though only shown after it: that saves one way to the service and back.
    // What another page is deleting right now would still be in the answer, and what is sent now would go with it.
    const changed = awaitConversationChanges(agentId)
    const loading = changed.then(history.loadNewest)
    loading.catch(() => {})
    const asking = fetchModelInfo(agentId)
    asking.catch(() => {})
    const kept = changed.then(() => sent.prepare())
    // What comes late comes all the same, also when the messages have been loaded once more by then.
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
      // Each request takes time from a slow phone, and the messages are not drawn yet.
      await new Promise<void>((done) => afterPaint(done))
      if (!isNewest()) return
      if (agent.forceTokenBilling) void showForceTokenNoticeOnce(page, agentId)
      void loadAffinity(chat)
      void sent.open().then(background.checkBackgroundReply)
    } catch (error) {
      if (!isNewest() || (await openDelistedInstead(page, agentId, error)) || !isNewest()) return
      fail(error instanceof Error ? error.message : String(error))
    }
  }
}
