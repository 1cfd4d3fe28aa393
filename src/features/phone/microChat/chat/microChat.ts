import { apiErrorTextOr, failureKindOf } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { equippedBubble } from '@/shared/chatBubble/equippedBubble'
import { fetchChatSpark } from '@/shared/microChat/api'
import { openConversation } from '@/shared/microChat/conversation'
import { createHeader } from '@/shared/microChat/header/headers'
import { followLateChanges } from '@/shared/microChat/lateChanges'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { isBlockedByAgent } from '@/shared/microChat/records/messageKinds'
import type { Sticker } from '@/shared/microChat/records/sticker'
import { chatRoad, conversationKeyOf } from '@/shared/microChat/roads'
import { openChats } from '@/shared/openChats'
import { askVoiceCost, createPaidVoice } from '@/shared/paidVoice'
import { resetOnBack } from '@/shared/talk/resetOnBack'
import { createSelection } from '@/shared/talk/selection'
import { createTalkStore } from '@/shared/talk/talkStore'
import { showToast, tellFailure } from '@/ui/feedback'
import { voiceRoadOf } from './api'
import { followAppLocks } from './appLocks'
import { createPhoneFacts } from './phoneFacts'
import { followStoreOrders } from './storeOrders'

export interface MicroChatArgs {
  readonly agentId: string
  readonly lockPackage: string
  readonly lockAppName: string
  /** Text that the user has shared from another app. */
  readonly sharedText: string | undefined
}

/** The panels that open below the input. */
export type MicroChatPanel = 'stickers' | 'more'

export const BLOCKED_NOTICE = '你已被对方拉黑。消息仍会送达，但解除拉黑前对方不会回复。'

/** Why the messages didn't load. */
export const loadFailureText = (error: unknown): string =>
  failureKindOf(error) === 'timeout' ? '请求超时，请稍后重试' : apiErrorTextOr(error, '加载聊天数据失败')

/** The state of a chat with an agent. Create it with `usePageHolder`. */
export function createMicroChat(page: Page, { agentId, sharedText, ...lock }: MicroChatArgs) {
  const { attachView, view } = createTalkStore(page)
  const header = createHeader(page, agentId)
  const partnerOf = () => {
    const { agentName, agentAvatar } = header.state.get()
    return { name: agentName, avatarUrl: agentAvatar }
  }
  const conversation = openConversation(page, chatRoad, agentId, partnerOf)
  const selection = createSelection(page)
  const voice = createPaidVoice(page, { roadOf: (id) => voiceRoadOf(agentId, id), confirm: askVoiceCost })
  /** Ids of the voice messages whose text is shown below them. */
  const readVoices = stateHolder<ReadonlySet<string>>(new Set())
  const panel = stateHolder<MicroChatPanel | undefined>(undefined)
  resetOnBack(page, panel, Boolean)
  const collectFacts = createPhoneFacts(agentId, lock)
  let isBlockTold = false

  async function refreshSpark() {
    try {
      const { spark, events } = await fetchChatSpark(agentId)
      if (!page.alive) return
      header.showSpark(spark)
      if (events.length > 0) conversation.include(events)
    } catch (error) {
      console.debug('刷新聊天火花失败:', error)
    }
  }

  /** Tells the user that the agent has blocked them, but only for the first of several messages without a reply. */
  function tellBlocked(own: MicroChatMessage | undefined) {
    const isBlocked = own !== undefined && isBlockedByAgent(own)
    if (isBlocked && !isBlockTold) showToast(BLOCKED_NOTICE, { long: true })
    isBlockTold = isBlocked
  }

  page.onClose(
    conversation.onTurn((turn) => {
      tellBlocked(turn.find(({ isMine }) => isMine))
      void refreshSpark()
    }),
  )
  /** Loads the messages again after something has changed, and reports a failure. */
  async function reload(): Promise<void> {
    const failure = await conversation.load()
    if (failure && page.alive && conversation.state.get().status === 'success')
      tellFailure(failure, '', () => showToast(loadFailureText(failure)))
  }

  /**
   * Opens another page. The header is refreshed afterwards, because name, picture and background may have changed
   * there.
   */
  async function openAside(...target: Parameters<typeof router.push>): Promise<void> {
    await router.push(...target)
    if (page.alive) void header.refresh()
  }

  const retry = () => {
    void header.refresh()
    void conversation.load()
  }

  followStoreOrders(page, conversation)
  followAppLocks(page, conversation, () => {
    const { name, avatarUrl } = partnerOf()
    return { agentId, agentName: name, agentAvatar: avatarUrl }
  })
  page.onClose(
    conversation.state.watch(({ messages }) => {
      // a sent message gets a new id from the service, and a deleted one can't stay selected
      if (selection.isOn())
        selection.rename((id) => messages.find((message) => message.id === id || message.requestId?.endsWith(id))?.id)
    }),
  )
  followLateChanges(page, agentId, retry)
  page.onClose(openChats.registerOpenChat(conversationKeyOf(chatRoad, agentId), page.isCurrent))
  void header.refresh()
  if (sharedText?.trim()) conversation.returnText(sharedText)

  return {
    agentId,
    partnerOf,
    page,
    header: header.state,
    conversation,
    selection,
    panel,
    attachView,
    view,
    closePanels: () => panel.set(undefined),
    togglePanel(name: MicroChatPanel) {
      view().blurInput()
      panel.set((open) => (open === name ? undefined : name))
      view().scrollToNewest()
    },
    sendText() {
      view().scrollToNewest()
      return conversation.sendText(collectFacts)
    },
    async sendSticker(sticker: Sticker): Promise<void> {
      const sending = conversation.sendSticker(sticker)
      if (!sending) return showToast('上一个表情还没有回应，请稍候')
      panel.set(undefined)
      view().scrollToNewest()
      await sending
    },
    reload,
    refresh(): Promise<void> {
      void header.refresh()
      return reload()
    },
    retry,
    voice,
    readVoices,
    toggleVoiceText(id: string) {
      readVoices.set((ids) => (ids.has(id) ? new Set([...ids].filter((other) => other !== id)) : new Set([...ids, id])))
    },
    openAside,
    openInfo: () => openAside('/dezIVFriendInfo', { model_id: agentId, from_chat: true }),
    endWithFriendship() {
      if (router.canPop()) page.close({ friendDeleted: true })
      else router.replace('/dezIV')
    },
    showRomance: header.showRomance,
    async openRomance() {
      await openAside('/dezIVRomance', { model_id: agentId })
      if (page.alive) void reload()
    },
    async openSettings() {
      await openAside('/dezIVFriendSetting', { model_id: agentId })
      if (!page.alive) return
      void reload()
      void equippedBubble.refresh()
    },
  }
}

export type MicroChat = ReturnType<typeof createMicroChat>
