import { type Ref, useImperativeHandle, useRef, useState } from 'react'
import { Virtualizer } from 'virtua'
import { useHolder } from '@/core/holders'
import { Spinner } from '@/ui/Spinner'
import type { ChatController } from '../chatState'
import type { ChatMessage } from '../records/message'
import { AgentIntroHeader } from './AgentIntroHeader'
import type { MessageLook } from './MessageBody'
import styles from './MessageList.module.css'
import type { MessageActions } from './messageMenu'
import { TimelineItem } from './TimelineItem'
import { findLatestReply, followTimeline, needsTimeLine, type ShownTimeline } from './timelineLayout'
import { useChatScroll } from './useChatScroll'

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
  const { messages, shift, arrivals } = useTimeline(useHolder(chat.state, (state) => state.messages))
  const box = useRef<HTMLDivElement>(null)
  const scroll = useChatScroll(box, () => void chat.loadOlder())
  useImperativeHandle(ref, () => scroll, [scroll])

  const latest = findLatestReply(messages)
  const drawMessage = (message: ChatMessage, place: number) => (
    <TimelineItem
      key={message.id}
      message={message}
      showsTime={needsTimeLine(message, messages[place + 1])}
      look={look}
      actions={actions}
      arrivals={arrivals}
      onRetell={place === latest ? onRetell : undefined}
      onContinue={place === latest ? onContinue : undefined}
    />
  )
  return (
    <div ref={box} className={styles.box} onScroll={scroll.onScroll} data-testid="chat-messages">
      <div className={styles.content}>
        {/* The first item is what stands above the oldest message; the rest runs from old to new. */}
        <Virtualizer
          scrollRef={box}
          data={{ length: messages.length + 1 }}
          shift={shift}
          bufferSize={300}
          onResize={scroll.onResize}
        >
          {(_: unknown, index: number) => {
            const place = messages.length - index
            const message = messages[place]
            return index > 0 && message ? drawMessage(message, place) : <TimelineTop key="top" chat={chat} />
          }}
        </Virtualizer>
      </div>
    </div>
  )
}

/** `shift` belongs to the very update that puts older messages in front, so it is worked out together with them. */
function useTimeline(messages: readonly ChatMessage[]): ShownTimeline {
  const [shown, setShown] = useState<ShownTimeline>(() => ({ messages, shift: false, arrivals: new Set() }))
  if (shown.messages === messages) return shown
  const next = followTimeline(shown, messages)
  setShown(next)
  return next
}

/** Above the oldest message: the older ones on their way, or the agent, when there are none. */
function TimelineTop({ chat }: { chat: ChatController }) {
  const { hasMoreHistory, hasMoreGifts, loadingMore } = useHolder(chat.older)
  const agent = useHolder(chat.agent)
  if (!hasMoreHistory && !hasMoreGifts && !loadingMore) return <AgentIntroHeader agent={agent} />
  return (
    <div className={styles.older}>
      {loadingMore && <Spinner size={18} color="#b3a8ff" label="正在加载更早的消息" />}
    </div>
  )
}
