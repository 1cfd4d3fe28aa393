/*
 * Prepares a trial rendering of the chat view with invented messages, before a real chat is there.
 * It builds a chat object from real state holders but without a service, and gives the view, the
 * number of rows and a way to show them to the shared rehearsal.
 */
import type { ComponentType } from 'react'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import type { ConversationState } from '@/shared/microChat/conversation'
import { UNKNOWN_HEADER } from '@/shared/microChat/header/conversationHeader'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { createRehearsal } from '@/shared/talk/rehearsal'
import { createSelection } from '@/shared/talk/selection'
import { createTalkStore } from '@/shared/talk/talkStore'
import type { MicroChat } from '../microChat'

/** Short, because the user will probably open a chat soon after this code is loaded. */
const AFTER_MS = 100
/**
 * Enough for both senders to have a short and a long text: rows 0, 1, 4 and 5 are short, 2 and 3
 * long, and odd rows are the user's.
 */
const ROWS = 6

/** Messages in the service's format. */
const writeMessages = () =>
  Array.from({ length: ROWS }, (_, index) => ({
    id: `rehearsal-${index}`,
    isMe: index % 2 === 1,
    messageType: 'TEXT',
    content: index % 4 < 2 ? '刚到，路上有点堵。' : '不急，慢慢说。外面风大，先坐下，把伞放在门边就好。',
    createTime: Date.UTC(2026, 0, 1) + index * 600_000,
    status: 'SUCCESS',
  }))

const rehearsal = createRehearsal(AFTER_MS)
export const endRehearsal = rehearsal.end

export const rehearseMicroChat = (View: ComponentType<{ chat: MicroChat }>) =>
  rehearsal.plan(() => {
    // The casts here and below hide missing members from the type check. If the view reads another
    // member while rendering, add it by hand.
    const page = { alive: true, onBack: () => () => {} } as unknown as Page
    const state = stateHolder<ConversationState>({ messages: [], status: 'success', isTyping: false, isBusy: false })
    const { input, ...store } = createTalkStore(page)
    const chat = {
      ...store,
      header: stateHolder(UNKNOWN_HEADER),
      conversation: { state, input },
      selection: createSelection(page),
      panel: stateHolder(undefined),
    } as unknown as MicroChat
    const messages = readMicroChatMessages(writeMessages())
    return {
      view: <View chat={chat} />,
      rows: ROWS,
      // Patches the same holder that the view gets as `conversation.state`.
      showRows: (count) => state.patch({ messages: messages.slice(0, count) }),
    }
  })
