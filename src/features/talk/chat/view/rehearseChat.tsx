/*
 * Renders a chat page with sample messages before the user opens a real one. `rehearseChat` gives
 * the shared rehearsal a plan, which builds a store of its own and returns the view, the number of
 * rows and a callback that sets how many of them the store holds. `endRehearsal` ends it.
 */
import type { ComponentType } from 'react'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { parseAgentDetail } from '@/shared/agents'
import { createRehearsal } from '@/shared/talk/rehearsal'
import type { ChatController } from '../chatState'
import { createChatStore } from '../chatStore'
import { parseHistory } from '../records/message'
import { mergeTimeline } from '../timeline'

/** By then the home page has loaded and rendered its content. */
const AFTER_MS = 1500
/**
 * Each of the four texts appears three times. Role and text both follow the index, so texts 0 and
 * 2 come from the assistant, 1 and 3 from the user.
 */
const ROWS = 12

/** Together they use all kinds of formatted text. */
const LINES = ['（推开门）“你来了？”外面**风大**，先坐下。', '刚到，路上有点堵', '*她笑了笑*\n\n“不急，慢慢说。”', '好']

/** Sample messages in the format of the service. */
const writeMessages = () =>
  Array.from({ length: ROWS }, (_, place) => ({
    id: `rehearsal-${place}`,
    role: place % 2 ? 'user' : 'assistant',
    content: LINES[place % LINES.length],
    created_at: new Date(Date.UTC(2026, 0, 1) + place * 600_000).toISOString(),
    has_voice: true,
    order: place + 1,
  }))

const rehearsal = createRehearsal(AFTER_MS)
export const endRehearsal = rehearsal.end

export const rehearseChat = (View: ComponentType<{ chat: ChatController }>) =>
  rehearsal.plan(() => {
    const store = createChatStore({ alive: true } as Page, '')
    const chat = {
      ...store,
      preparing: stateHolder(false),
      rewinding: stateHolder(false),
      commands: stateHolder({ commands: [], isRunning: false, reviewStates: new Map() }),
      readingAloud: stateHolder({ messageId: '', phase: 'idle' }),
      tools: {},
      // The store claims to have more history, so the view may ask for it. This answers without
      // loading anything.
      loadOlder: async () => {},
    } as unknown as ChatController
    store.agent.set(parseAgentDetail('', { has_voice: true }))
    store.older.patch({ hasMoreHistory: true })
    // Built once, so that `showRows` just takes a longer or shorter slice of the same message
    // objects.
    const messages = mergeTimeline(parseHistory(writeMessages()))
    return {
      view: <View chat={chat} />,
      rows: ROWS,
      showRows: (count) => store.state.patch({ messages: messages.slice(0, count) }),
    }
  })
