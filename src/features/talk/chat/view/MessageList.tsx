import { type Ref, useLayoutEffect, useMemo, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { BeautifiedIntroCard, CARD_TAP, hasActiveContent } from '@/features/talk/companion'
import { OlderRows } from '@/shared/talk/OlderRows'
import { TalkList, type TalkListHandle } from '@/shared/talk/TalkList'
import type { ChatController } from '../chatState'
import type { ChatMessage } from '../records/message'
import { AgentIntroHeader } from './AgentIntroHeader'
import type { MessageLook } from './MessageBody'
import styles from './MessageList.module.css'
import type { MessageActions } from './messageMenu'
import { TimelineItem } from './TimelineItem'
import {
  findLatestReply,
  followTimeline,
  guessHeight,
  holdBackGifts,
  needsTimeLine,
  openTimeline,
  type ShownTimeline,
} from './timelineLayout'
import { useCardsAhead } from './useCardsAhead'

interface MessageListProps {
  chat: ChatController
  look: MessageLook
  actions: MessageActions
  onRetell?: () => void
  onContinue?: () => void
  ref?: Ref<TalkListHandle>
}

export function MessageList({ chat, look, actions, onRetell, onContinue, ref }: MessageListProps) {
  const loaded = useHolder(chat.state, (state) => state.messages)
  const busy = useHolder(chat.state, (state) => state.busy)
  const agent = useHolder(chat.agent)
  const hasMoreHistory = useHolder(chat.older, (older) => older.hasMoreHistory)
  const { messages, arrivals, timeLines } = useTimeline(
    useMemo(() => holdBackGifts(loaded, hasMoreHistory), [loaded, hasMoreHistory]),
  )
  const rows = useMemo(() => messages.toReversed(), [messages])
  const box = useRef<HTMLDivElement>(null)
  // after a failure, older messages are only loaded when the user taps
  const loadOlder = () => {
    if (!chat.older.get().failed) void chat.loadOlder()
  }
  const allowScript = look.allowScript ?? false
  const livePages = useMemo(() => findLivePages(messages, allowScript), [messages, allowScript])
  useCardsAhead(box, messages, look, busy)
  const latest = messages[findLatestReply(messages)]
  return (
    <TalkList
      ref={ref}
      scrollRef={box}
      rows={rows}
      label="聊天记录"
      busy={busy}
      top={<TimelineTop chat={chat} />}
      onNearStart={loadOlder}
      guessHeight={guessHeight}
      keepDrawn={livePages}
      stayOn={CARD_TAP}
      className={styles.content}
      testId="chat-messages"
    >
      {(message, before) => (
        <TimelineItem
          key={message.id}
          message={message}
          agent={agent}
          showsTime={timeLines.has(message.id) || needsTimeLine(message, before)}
          look={look}
          actions={actions}
          arrivals={arrivals}
          onRetell={message === latest ? onRetell : undefined}
          onContinue={message === latest ? onContinue : undefined}
        />
      )}
    </TalkList>
  )
}

const MOST_LIVE_PAGES = 8

/** Rows of cards that run scripts. They stay on the page, because what the user has done in them would be lost. */
function findLivePages(messages: readonly ChatMessage[], allowScript: boolean): number[] | undefined {
  if (!allowScript) return undefined
  const pages = messages.flatMap(({ content }, place) => (hasActiveContent(content) ? messages.length - 1 - place : []))
  return pages.slice(0, MOST_LIVE_PAGES)
}

function useTimeline(messages: readonly ChatMessage[]): ShownTimeline {
  const last = useRef<ShownTimeline>(undefined)
  const shown = useMemo(
    () => (last.current ? followTimeline(last.current, messages) : openTimeline(messages)),
    [messages],
  )
  useLayoutEffect(() => {
    last.current = shown
  }, [shown])
  return shown
}

/** Above the oldest message: the state of loading older ones, or the agent's introduction if there are none. */
function TimelineTop({ chat }: { chat: ChatController }) {
  const { hasMoreHistory, hasMoreGifts, loadingMore, failed } = useHolder(chat.older)
  const agent = useHolder(chat.agent)
  if (!hasMoreHistory && !hasMoreGifts && !loadingMore) {
    const { hasBeauty, introduction, agentName, allowScript } = agent
    if (!hasBeauty || !introduction) return <AgentIntroHeader agent={agent} />
    return <BeautifiedIntroCard introduction={introduction} agentName={agentName} scriptsAllowed={allowScript} />
  }
  return <OlderRows loading={loadingMore} failed={failed} onRetry={() => void chat.loadOlder()} />
}
