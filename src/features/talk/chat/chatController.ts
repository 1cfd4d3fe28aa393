import { type Page, shareAmongPages } from '@/core/router'
import { noticeCounts } from '@/features/notices/systemNotices'
import { haptic } from '@/platform/phone'
import { followConversationChanges } from '@/shared/conversationChanges'
import { openChats } from '@/shared/openChats'
import { loadBillingConfig } from '@/shared/pricing'
import { recordVisit } from './api'
import { followArchive } from './archivePlace'
import { createBackgroundReply } from './backgroundReply'
import { keepDraft } from './chatDrafts'
import { createChatLoading } from './chatLoading'
import { chatModels, refreshChatModels } from './chatModels'
import { loadAppearance, loadChatPreferences } from './chatPreferences'
import type { ChatController, ChatPanel } from './chatState'
import { createChatStore } from './chatStore'
import { createClearing } from './clearing'
import { createCommands } from './commands'
import { createEntries } from './entries'
import { createEstimating } from './estimating'
import { followAgent } from './followAgent'
import { createGifting } from './gifting'
import { createHistory } from './history'
import { createInspiration } from './inspiration'
import { createMessageSender } from './messageSender'
import { followPushes } from './pushRefresh'
import { createReadAloud } from './readAloud'
import { replyOutbox } from './replyOutbox'
import { createRetelling } from './retelling'
import { createRewinding } from './rewinding'
import { showSentMessages } from './sentMessages'

function createChatController(page: Page, agentId: string): ChatController {
  const chat = createChatStore(page, agentId)
  const history = createHistory(chat)
  const archive = followArchive(chat)
  const sent = showSentMessages(chat, history, archive)
  const background = createBackgroundReply(chat, history, sent)
  const reload = () => {
    history.reloadMessages().catch((error) => console.debug('刷新主动发来的消息失败:', error))
  }
  const afterReply = () => {
    if (history.takeMissedReload()) reload()
  }
  const sending = createMessageSender(chat, () => settled, archive, sent, afterReply)
  const loadChat = createChatLoading(chat, history, background, sending.stopListening, archive, sent)
  const opened = loadChat()
  // Everything else is loaded after the first messages, because each request would delay them on a slow phone.
  const models = opened.then(refreshChatModels)
  const settled = Promise.all([
    opened.then(() => loadChatPreferences(agentId)),
    // A message that is sent before the archive is known would also appear in the next archive.
    opened.then(archive.resolve),
    chatModels.get().length > 0 || models,
  ])

  page.onClose(openChats.registerOpenChat(agentId, page.isCurrent))
  const hurry = () => {
    if (sent.isWaiting()) void replyOutbox.lookAgain()
    else background.hurry()
  }
  followPushes(chat, { hurry, reload })
  followAgent(chat)
  void keepDraft(chat)
  void loadAppearance()
  const commanding = createCommands(chat, archive)
  const inspiring = createInspiration(chat, archive)
  function noteVisit() {
    void noticeCounts.markChatRead(agentId)
    recordVisit(agentId).catch((error) => console.debug('记录聊天历史失败:', error))
  }
  function followOpening() {
    void commanding.resumeCommand()
    void inspiring.resumeInspirations()
    void commanding.loadCommands()
    void archive.resolve()
    void loadBillingConfig()
    noteVisit()
  }
  void opened.then(followOpening)

  /** Loads the chat again, after a failure or because another conversation was opened. */
  const reopen = async () => {
    commanding.leaveCommand()
    inspiring.leaveInspirations()
    await loadChat()
    void refreshChatModels()
    followOpening()
  }

  followConversationChanges(agentId, page, () => {
    if (chat.state.get().status === 'success') void reopen()
  })

  return {
    agentId,
    page,
    state: chat.state,
    agent: chat.agent,
    displayRules: chat.displayRules,
    affinity: chat.affinity,
    older: chat.older,
    input: chat.input,
    openPanel: chat.openPanel,
    chatUiVisible: chat.chatUiVisible,
    attachView: chat.attachView,
    loadChat: reopen,
    revisit() {
      chat.closePanels()
      if (chat.state.get().status === 'error') return void reopen()
      noteVisit()
      if (chat.state.get().status === 'success' && !chat.state.get().busy) reload()
    },
    loadOlder: history.loadOlder,
    preparing: sending.preparing,
    sendMessage: sending.sendMessage,
    continueReply: sending.continueReply,
    sendAgain: sending.sendAgain,
    takeBack: sending.takeBack,
    ...createRewinding(chat, history, sent),
    ...createRetelling(chat, settled),
    ...createEstimating(chat),
    ...createReadAloud(chat),
    ...commanding,
    ...inspiring,
    tools: { ...createEntries(chat), ...createClearing(chat, archive, sent, reopen), ...createGifting(chat, archive) },
    closePanels: () => chat.closePanels(),
    togglePanel(panel: ChatPanel) {
      haptic('selection')
      chat.view().blurInput()
      chat.openPanel.set((open) => (open === panel ? undefined : panel))
    },
    toggleChatUi() {
      haptic('selection')
      chat.view().blurInput()
      chat.closePanels()
      chat.chatUiVisible.set((isVisible) => !isVisible)
    },
  }
}

/** For `usePageHolder`. All pages with this agent's chat share one controller, which lives until the last is closed. */
export const openChatController = shareAmongPages(createChatController, ({ revisit }) => revisit())
