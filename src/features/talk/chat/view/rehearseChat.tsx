import { type ComponentType, startTransition } from 'react'
import { createRoot } from 'react-dom/client'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { parseAgentDetail } from '@/shared/agents'
import type { ChatController } from '../chatState'
import { createChatStore } from '../chatStore'
import { parseHistory } from '../records/message'
import { mergeTimeline } from '../timeline'

/** After what home asks for and draws by itself. */
const AFTER_MS = 1500
const ROWS = 12

/** One for each way in which a text is drawn. */
const LINES = ['（推开门）“你来了？”外面**风大**，先坐下。', '刚到，路上有点堵', '*她笑了笑*\n\n“不急，慢慢说。”', '好']

/** As the service sends them. */
const writeMessages = () =>
  Array.from({ length: ROWS }, (_, place) => ({
    id: `rehearsal-${place}`,
    role: place % 2 ? 'user' : 'assistant',
    content: LINES[place % LINES.length],
    created_at: new Date(Date.UTC(2026, 0, 1) + place * 600_000).toISOString(),
    has_voice: true,
    order: place + 1,
  }))

const nothing = () => {}

let stop = nothing
let isPlanned = false
let isOver = false

/** The real one opens. */
export function endRehearsal() {
  isOver = true
  stop()
}

type ChatView = ComponentType<{ chat: ChatController }>

/**
 * Draws a chat that nobody sees, in quiet moments and row by row, so that no frame waits: the first one that opens finds
 * code and styles warm, which saves a slow phone more than a tenth of its time.
 */
export function rehearseChat(View: ChatView) {
  // the code of chats may be asked for twice; Safari has no quiet moments
  if (isPlanned || !('requestIdleCallback' in globalThis)) return
  isPlanned = true
  setTimeout(() => isOver || begin(View), AFTER_MS)
}

function begin(View: ChatView) {
  const room = document.createElement('div')
  room.inert = true
  // below the screen, or messages of the app would make way for its input
  room.style.cssText =
    'position:fixed;top:100%;width:100%;height:100%;contain:strict;container-type:size;visibility:hidden'
  document.body.append(room)
  const root = createRoot(room, { onUncaughtError: (error) => console.debug('预先绘制聊天失败:', error) })
  const store = createChatStore({ alive: true } as Page, '')
  const chat = {
    ...store,
    preparing: stateHolder(false),
    rewinding: stateHolder(false),
    commands: stateHolder({ commands: [], isRunning: false, reviewStates: new Map() }),
    readingAloud: stateHolder({ messageId: '', phase: 'idle' }),
    tools: {},
    loadOlder: async () => {},
  } as unknown as ChatController
  store.agent.set(parseAgentDetail('', { has_voice: true }))
  store.older.patch({ hasMoreHistory: true })
  stop = () => {
    stop = nothing
    room.remove()
    // whoever opens the real one is in the middle of drawing it
    setTimeout(() => root.unmount())
  }

  const messages = mergeTimeline(parseHistory(writeMessages()))
  const goOn = (rows: number) => {
    if (isOver) return
    if (rows > ROWS) return stop()
    startTransition(() => store.state.patch({ messages: messages.slice(0, rows) }))
    setTimeout(() => requestIdleCallback(() => goOn(rows + 1)), 50)
  }
  requestIdleCallback(() => {
    if (isOver) return
    startTransition(() => root.render(<View chat={chat} />))
    goOn(0)
  })
}
