import { type Ref, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react'
import { Virtualizer } from 'virtua'
import { afterPaint } from '@/core/afterPaint'
import { useHolder } from '@/core/holders'
import { BeautifiedIntroCard, CARD_TAP, hasActiveContent } from '@/features/companion'
import { Spinner } from '@/ui/Spinner'
import { useEndScroll } from '@/ui/scroll/useEndScroll'
import type { ChatController } from '../chatState'
import type { ChatMessage } from '../records/message'
import { AgentIntroHeader } from './AgentIntroHeader'
import type { MessageLook } from './MessageBody'
import styles from './MessageList.module.css'
import type { MessageActions } from './messageMenu'
import { TimelineItem } from './TimelineItem'
import {
  countFirstRows,
  findLatestReply,
  followTimeline,
  guessUsualHeight,
  holdBackGifts,
  needsTimeLine,
  openTimeline,
  type ShownTimeline,
} from './timelineLayout'
import { useCardsAhead } from './useCardsAhead'

/** What stands above while there are older messages: the styles have its parts. */
const OLDER_HEIGHT = 52

export interface MessageListHandle {
  scrollToNewest(): void
}

interface MessageListProps {
  chat: ChatController
  look: MessageLook
  actions: MessageActions
  onRetell?: () => void
  onContinue?: () => void
  ref?: Ref<MessageListHandle>
}

/** The chat's history. It draws only what is near, and keeps its place while messages come at both ends. */
export function MessageList({ chat, look, actions, onRetell, onContinue, ref }: MessageListProps) {
  const loaded = useHolder(chat.state, (state) => state.messages)
  const busy = useHolder(chat.state, (state) => state.busy)
  const agent = useHolder(chat.agent)
  const hasMoreHistory = useHolder(chat.older, (older) => older.hasMoreHistory)
  const { messages, shift, arrivals, timeLines } = useTimeline(
    useMemo(() => holdBackGifts(loaded, hasMoreHistory), [loaded, hasMoreHistory]),
  )
  const box = useRef<HTMLDivElement>(null)
  const top = useRef<HTMLDivElement>(null)
  // a page that failed waits for a tap
  const loadOlder = () => {
    if (!chat.older.get().failed) void chat.loadOlder()
  }
  const { topHeight, ...scroll } = useEndScroll(box, top, loadOlder, { stayOn: CARD_TAP, usualTop: OLDER_HEIGHT })
  useImperativeHandle(ref, () => ({ scrollToNewest: scroll.scrollToNewest }), [scroll.scrollToNewest])

  const allowScript = look.allowScript ?? false
  const livePages = useMemo(() => findLivePages(messages, allowScript), [messages, allowScript])
  const firstRows = useFirstRows(messages)
  const [usualHeight] = useState(() => guessUsualHeight(messages))
  useCardsAhead(box, messages, look, busy)
  const latest = findLatestReply(messages)
  const drawMessage = (place: number) => {
    const message = messages[place] as ChatMessage
    return (
      <TimelineItem
        key={message.id}
        message={message}
        agent={agent}
        showsTime={timeLines.has(message.id) || needsTimeLine(message, messages[place + 1])}
        look={look}
        actions={actions}
        arrivals={arrivals}
        onRetell={place === latest ? onRetell : undefined}
        onContinue={place === latest ? onContinue : undefined}
      />
    )
  }
  return (
    <div
      ref={box}
      className={styles.box}
      role="log"
      aria-label="聊天记录"
      aria-busy={busy}
      onScroll={scroll.onScroll}
      data-testid="chat-messages"
    >
      <div className={styles.content}>
        <div ref={top}>
          <TimelineTop chat={chat} />
        </div>
        <Virtualizer
          scrollRef={box}
          data={messages}
          startMargin={topHeight}
          shift={shift}
          bufferSize={firstRows ? 0 : 300}
          itemSize={usualHeight}
          keepMounted={firstRows ?? livePages}
          onResize={scroll.onResize}
        >
          {(_, index) => drawMessage(messages.length - 1 - index)}
        </Virtualizer>
      </div>
    </div>
  )
}

const MOST_LIVE_PAGES = 8

/** Places of cards that run scripts: what somebody has done in one would be lost if it left the page. */
function findLivePages(messages: readonly ChatMessage[], allowScript: boolean): number[] | undefined {
  if (!allowScript) return undefined
  const pages = messages.flatMap(({ role, content }, place) =>
    role === 'ai' && hasActiveContent(content) ? messages.length - 1 - place : [],
  )
  return pages.slice(0, MOST_LIVE_PAGES)
}

/**
 * The places of the rows that fill the screen when the list opens, until they have been seen. The list itself knows them
 * only after it has been laid out once without them, which would be a second time for the whole page.
 */
function useFirstRows(messages: readonly ChatMessage[]): readonly number[] | undefined {
  const [isOpening, setOpening] = useState(true)
  useEffect(() => afterPaint(() => setOpening(false)), [])
  if (!isOpening) return undefined
  const count = countFirstRows(messages)
  return Array.from({ length: count }, (_, row) => messages.length - count + row)
}

/** `shift` belongs to the very update that puts older messages in front, so it is worked out together with them. */
function useTimeline(messages: readonly ChatMessage[]): ShownTimeline {
  const [shown, setShown] = useState(() => openTimeline(messages))
  if (shown.messages === messages) return shown
  const next = followTimeline(shown, messages)
  setShown(next)
  return next
}

/** Above the oldest message: the older ones on their way, or the agent, when there are none. */
function TimelineTop({ chat }: { chat: ChatController }) {
  const { hasMoreHistory, hasMoreGifts, loadingMore, failed } = useHolder(chat.older)
  const agent = useHolder(chat.agent)
  if (!hasMoreHistory && !hasMoreGifts && !loadingMore) {
    const { hasBeauty, introduction, modelName, allowScript } = agent
    if (!hasBeauty || !introduction) return <AgentIntroHeader agent={agent} />
    return <BeautifiedIntroCard introduction={introduction} agentName={modelName} scriptsAllowed={allowScript} />
  }
  return (
    <div className={styles.older}>
      {loadingMore && <Spinner size={18} color="var(--accent-light)" label="正在加载更早的消息" />}
      {failed && !loadingMore && (
        <button type="button" className={styles.retry} onClick={() => void chat.loadOlder()}>
          加载失败，点击重试
        </button>
      )}
    </div>
  )
}
