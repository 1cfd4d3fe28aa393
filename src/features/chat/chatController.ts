import type { Page } from '@/core/router'
import { noticeCounts } from '@/features/notices'
import { haptic } from '@/platform/phone'
import { openChats } from '@/shared/openChats'
import { loadBillingConfig } from '@/shared/pricing'
import { recordVisit } from './api'
import { createBackgroundReply } from './backgroundReply'
import { keepDraft } from './chatDrafts'
import { chatModels, refreshChatModels } from './chatModels'
import { loadAppearance, loadChatPreferences } from './chatPreferences'
import type { ChatController, ChatPanel } from './chatState'
import { createEstimating } from './estimating'
import { createHistory } from './history'
import { createOpenedChat } from './openedChat'
import { createOpening } from './opening'
import { followPushes } from './pushRefresh'
import { createRetelling } from './retelling'
import { createRewinding } from './rewinding'
import { createSending } from './sending'
import { keepUnsentMessages } from './unsentMessages'

/** Opens a chat and keeps it until its page is closed: for `usePageHolder`. */
export function createChatController(page: Page, agentId: string): ChatController {
  const chat = createOpenedChat(page, agentId)
  const history = createHistory(chat)
  const unsent = keepUnsentMessages(chat, history)
  const background = createBackgroundReply(chat, history, unsent)
  const reload = () => {
    history.reloadMessages().then(
      () => noticeCounts.markChatRead(agentId),
      (error) => console.debug('刷新主动发来的消息失败:', error),
    )
  }

  /** For a page that lay under another one with the same chat. */
  const catchUp = () => {
    const { status, busy } = chat.state.get()
    if (status !== 'success' || busy) return
    history.reloadMessages().then(background.checkBackgroundReply, (error) => console.debug('刷新聊天失败:', error))
  }

  const afterReply = async () => {
    if (history.takeMissedReload()) reload()
    if (await unsent.hasAny()) void background.checkBackgroundReply()
  }
  const sending = createSending(
    chat,
    () => settled,
    history,
    unsent,
    () => void afterReply(),
  )
  const openChat = createOpening(chat, history, background, sending.cancelReply)
  const opened = openChat()
  // All that the first messages don't need comes after them: on a slow phone each request would hold them up.
  const models = opened.then(refreshChatModels)
  const settled = Promise.all([opened.then(() => loadChatPreferences(agentId)), chatModels.get().length > 0 || models])

  page.onClose(openChats.registerOpenChat(agentId))
  followPushes(chat, { hurry: background.hurry, reload })
  void keepDraft(chat, catchUp)
  void loadAppearance()
  function followOpening() {
    void loadBillingConfig()
    void noticeCounts.markChatRead(agentId)
    recordVisit(agentId).catch((error) => console.debug('记录聊天历史失败:', error))
  }
  void opened.then(followOpening)

  return {
    agentId,
    state: chat.state,
    agent: chat.agent,
    affinity: chat.affinity,
    older: chat.older,
    input: chat.input,
    openPanel: chat.openPanel,
    chatUiVisible: chat.chatUiVisible,
    attachView: chat.attachView,
    /** Once more after an opening that failed: what follows it had failed too. */
    async openChat() {
      await openChat()
      void refreshChatModels()
      followOpening()
    },
    loadOlder: history.loadOlder,
    preparing: sending.preparing,
    sendMessage: sending.sendMessage,
    continueReply: sending.continueReply,
    ...createRewinding(chat, history),
    ...createRetelling(chat, settled),
    ...createEstimating(chat),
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
