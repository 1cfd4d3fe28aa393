import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { NO_RULES } from '@/shared/displayRules'
import { resetOnBack } from '@/shared/talk/resetOnBack'
import { createTalkStore } from '@/shared/talk/talkStore'
import type { ChatPanel, ChatState, OlderPages } from './chatState'
import { knownAgents } from './knownAgents'
import type { AffinityInfo } from './records/affinity'
import type { ChatMessage } from './records/message'
import { mergeTimeline } from './timeline'

export const EMPTY_CHAT: ChatState = { messages: [], status: 'loading', errorText: '', busy: false }

const NO_OLDER: OlderPages = { hasMoreHistory: false, hasMoreGifts: false, loadingMore: false }

/** The state that the actions of one open chat share. Only they change it. */
export function createChatStore(page: Page, agentId: string) {
  const talk = createTalkStore(page)
  const state = stateHolder(EMPTY_CHAT)
  const openPanel = stateHolder<ChatPanel | undefined>(undefined)
  resetOnBack(page, openPanel, Boolean)
  const chatUiVisible = stateHolder(true)
  resetOnBack(page, chatUiVisible, (isVisible) => !isVisible)

  const changeMessages = (change: (messages: readonly ChatMessage[]) => readonly ChatMessage[]) =>
    state.set((chat) => ({ ...chat, messages: change(chat.messages) }))

  return {
    ...talk,
    agentId,
    state,
    agent: stateHolder(knownAgents.recall(agentId)),
    displayRules: stateHolder(NO_RULES),
    affinity: stateHolder<AffinityInfo | null | undefined>(undefined),
    older: stateHolder(NO_OLDER),
    openPanel,
    chatUiVisible,

    setBusy: (busy: boolean) => state.patch({ busy }),

    /** The time for a new item. It is newer than all others, even if the phone's clock is slow. */
    nextTime: () => new Date(Math.max(Date.now(), (state.get().messages[0]?.createdAt.getTime() ?? 0) + 1)),

    addMessage(message: ChatMessage) {
      if (state.get().messages.some(({ id }) => id === message.id)) return
      changeMessages((messages) => [message, ...messages])
      talk.view().scrollToNewest()
    },
    /** Unlike `addMessage`, this doesn't scroll to the newest message. */
    replaceMessage(id: string, message: ChatMessage) {
      changeMessages((messages) => {
        const place = messages.findIndex((known) => known.id === id)
        if (place < 0) return messages
        const changed = messages.with(place, message)
        // A reload may have added the finished item already.
        return message.id === id ? changed : changed.filter((known) => known === message || known.id !== message.id)
      })
    },
    /** Replaces a placeholder by its result. If a reload has removed the placeholder, only adds the result. */
    settleMessage(id: string, message: ChatMessage) {
      if (state.get().messages.some((known) => known.id === id)) this.replaceMessage(id, message)
      else changeMessages((messages) => mergeTimeline([...messages, message]))
    },
    removeMessages(...ids: string[]) {
      changeMessages((messages) => messages.filter(({ id }) => !ids.includes(id)))
    },

    closePanels() {
      this.openPanel.set(undefined)
    },
  }
}

export type ChatStore = ReturnType<typeof createChatStore>
