import { startTransition } from 'react'
import { createRoot } from 'react-dom/client'
import { stateHolder } from '@/core/holders'
import { NO_AGENT } from '@/shared/agents'
import type { ChatController, ChatState, OlderPages } from '../chatState'
import { makeMessage } from '../records/message'
import { ChatInputBar } from './ChatInputBar'
import { ChatTopBar } from './ChatTopBar'
import { MessageList } from './MessageList'

/** After what home asks for and draws by itself. */
const AFTER_MS = 1500
/** Few rows at once: on a slow phone more would hold up a frame. */
const ROWS_AT_ONCE = 2

/** One for each way in which a text is drawn. */
const LINES = ['（推开门）“你来了？”外面**风大**，先坐下。', '刚到，路上有点堵', '*她笑了笑*\n\n“不急，慢慢说。”', '好']
const MESSAGES = Array.from({ length: 12 }, (_, place) =>
  makeMessage({
    id: `rehearsal-${place}`,
    role: place % 2 ? 'user' : 'ai',
    content: LINES[place % LINES.length] ?? '',
    createdAt: new Date(Date.UTC(2026, 0, 1) - place * 60_000),
    sequence: 100 - place,
  }),
)

const nothing = () => {}
const later = async () => {}

let stop = nothing
let isPlanned = false
let isOver = false

/** The real one opens. */
export function endRehearsal() {
  isOver = true
  stop()
}

/**
 * Draws a chat that nobody sees, in quiet moments and a few rows at a time: the first one that opens finds code and
 * styles warm, which saves a slow phone a tenth of its time.
 */
export function rehearseChat() {
  // the code of chats may be asked for twice; Safari has no quiet moments
  if (isPlanned || !('requestIdleCallback' in globalThis)) return
  isPlanned = true
  setTimeout(() => isOver || begin(), AFTER_MS)
}

function begin() {
  const room = document.createElement('div')
  room.inert = true
  // below the screen, or messages of the app would make way for its input
  room.style.cssText =
    'position:fixed;top:100%;width:100%;height:100%;display:flex;flex-direction:column;contain:strict;container-type:size;visibility:hidden'
  document.body.append(room)
  const root = createRoot(room, { onUncaughtError: (error) => console.debug('预先绘制聊天失败:', error) })
  const state = stateHolder<ChatState>({ messages: [], status: 'success', errorText: '', busy: false })
  const chat = {
    state,
    older: stateHolder<OlderPages>({ hasMoreHistory: true, hasMoreGifts: false, loadingMore: false }),
    agent: stateHolder(NO_AGENT),
    input: stateHolder(''),
    loadOlder: later,
  } as unknown as ChatController
  stop = () => {
    stop = nothing
    room.remove()
    // whoever opens the real one is in the middle of drawing it
    setTimeout(() => root.unmount())
  }

  const goOn = (rows: number) => {
    if (isOver) return
    if (rows > MESSAGES.length) return stop()
    startTransition(() => state.patch({ messages: MESSAGES.slice(0, rows) }))
    setTimeout(() => requestIdleCallback(() => goOn(rows + ROWS_AT_ONCE)), 50)
  }
  requestIdleCallback(() => {
    if (isOver) return
    startTransition(() => root.render(<Rehearsal chat={chat} />))
    goOn(0)
  })
}

const LOOK = { agentBubbleColor: 0xff101020, userBubbleColor: 0xff8c7bff, specialTextStyle: true }
const ACTIONS = { report: nothing, sendAgain: nothing, takeBack: nothing }

const Rehearsal = ({ chat }: { chat: ChatController }) => (
  <>
    <ChatTopBar
      agent={NO_AGENT}
      billingBadge={false}
      onBack={nothing}
      onEnergy={nothing}
      onVoiceCall={nothing}
      onSettings={nothing}
    />
    <MessageList chat={chat} look={LOOK} actions={ACTIONS} />
    <ChatInputBar
      text={chat.input}
      agentName=""
      busy={false}
      preparing={false}
      onSend={nothing}
      onFocus={nothing}
      onInspiration={nothing}
      inspirationOpen={false}
      onTools={nothing}
      toolsOpen={false}
    />
  </>
)
