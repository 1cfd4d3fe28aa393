import { memo, type Ref, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { Virtualizer } from 'virtua'
import { useHolder } from '@/core/holders'
import { TextButton } from '@/ui/buttons'
import { TypingDots } from '@/ui/decorations/TypingDots'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { useEndScroll } from '@/ui/scroll/useEndScroll'
import { useLongPress } from '@/ui/useLongPress'
import { isOpeningLine, isStoredLine, type StoryMessage } from '../../records/storyMessage'
import type { StoryPlay } from '../storyPlay'
import { StoryTimelineEntry } from './StoryTimelineEntry'
import { openLineMenu } from './sheets/LineMenuSheet'
import styles from './timeline.module.css'

export interface StoryTimelineHandle {
  scrollToEnd(): void
}

/** So far above the end somebody is reading, and may want to go back. */
const AWAY = 90

/** What stands above a line: where the opening begins, and where the user's own story does. */
function dividerAbove(message: StoryMessage, before: StoryMessage | undefined): string | undefined {
  const wasOpening = before !== undefined && isOpeningLine(before)
  if (isOpeningLine(message)) return wasOpening ? undefined : '开场'
  return wasOpening ? '你的故事' : undefined
}

interface RowProps {
  play: StoryPlay
  message: StoryMessage
  divider: string | undefined
  fallbackAvatar: string | undefined
  selected: boolean
}

const Row = memo(function Row({ play, message, divider, fallbackAvatar, selected }: RowProps) {
  const isChoosing = () => play.state.get().selectedIds.size > 0
  const press = useLongPress(() => {
    if (isChoosing()) play.toggleSelection(message)
    else void openLineMenu(play, message)
  })
  return (
    <>
      {divider && <p className={styles.divider}>{divider}</p>}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a text to read, whose menu a right click opens as well */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: see above */}
      <div
        {...press}
        className={isStoredLine(message) && !message.streaming ? styles.item : `${styles.item} ${styles.appear}`}
        data-selected={selected ? '' : undefined}
        data-testid={`story-message-${message.id}`}
        onClick={() => isChoosing() && play.toggleSelection(message)}
      >
        <StoryTimelineEntry message={message} fallbackAvatar={fallbackAvatar} />
      </div>
    </>
  )
})

/** `shift` belongs to the very update that puts older lines in front, so it is worked out together with them. */
function useShownLines(messages: readonly StoryMessage[]) {
  const [shown, setShown] = useState({ messages, shift: false })
  if (shown.messages === messages) return shown
  const first = shown.messages[0]
  const isOlder = first !== undefined && messages[0]?.id !== first.id && messages.some(({ id }) => id === first.id)
  const next = { messages, shift: isOlder }
  setShown(next)
  return next
}

/** All that was said in a save. It draws only what is near, and keeps its place while lines come at both ends. */
export function StoryTimeline({ play, ref }: { play: StoryPlay; ref?: Ref<StoryTimelineHandle> }) {
  const { messages, shift } = useShownLines(useHolder(play.state, (state) => state.messages))
  const selectedIds = useHolder(play.state, (state) => state.selectedIds)
  const sending = useHolder(play.state, (state) => state.sending)
  const loadingOlder = useHolder(play.state, (state) => state.loadingOlder)
  const openingPlaying = useHolder(play.state, (state) => state.openingPlaying)
  const save = useHolder(play.state, (state) => state.save)
  const [isAway, setAway] = useState(false)
  const box = useRef<HTMLDivElement>(null)
  const top = useRef<HTMLDivElement>(null)
  const olderFailed = useHolder(play.state, (state) => state.olderFailed)
  // a page that failed waits for a tap
  const loadOlder = () => {
    if (!play.state.get().olderFailed) void play.loadOlder()
  }
  const { topHeight, ...scroll } = useEndScroll(box, top, loadOlder, {
    onMove: (below) => setAway(below > AWAY),
  })
  useImperativeHandle(ref, () => ({ scrollToEnd: scroll.scrollToNewest }), [scroll.scrollToNewest])
  const avatars = useMemo(
    () => new Map(save?.characters.map(({ modelId, avatarUrl }) => [modelId, avatarUrl])),
    [save?.characters],
  )
  const isPending = sending && !messages.some(({ streaming }) => streaming)
  // it stands behind the list, which doesn't know of its height
  // biome-ignore lint/correctness/useExhaustiveDependencies: it comes and goes with this
  useLayoutEffect(scroll.onResize, [isPending])
  return (
    <>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the opening ends by itself; a tap only hurries it */}
      <div
        ref={box}
        className={styles.box}
        role="log"
        aria-label="故事"
        aria-busy={sending}
        onScroll={scroll.onScroll}
        {...closeKeyboardOnDrag}
        onClick={openingPlaying ? play.skipOpening : undefined}
        data-testid="story-messages"
      >
        <div className={styles.content}>
          <div ref={top}>
            <header className={styles.header}>
              <h2>{save?.title}</h2>
              {save?.introduction.trim() && <p>{save.introduction.trim()}</p>}
            </header>
            <div className={styles.older}>
              {loadingOlder && <Spinner size={18} label="正在加载更早的剧情" />}
              {olderFailed && <TextButton label="加载失败，点击重试" onTap={() => void play.loadOlder()} />}
            </div>
          </div>
          <Virtualizer
            scrollRef={box}
            data={messages}
            startMargin={topHeight}
            shift={shift}
            bufferSize={300}
            itemSize={120}
            onResize={scroll.onResize}
          >
            {(message, index) => (
              <Row
                key={message.id}
                play={play}
                message={message}
                divider={dividerAbove(message, messages[index - 1])}
                fallbackAvatar={avatars.get(message.senderId ?? '')}
                selected={selectedIds.has(message.id)}
              />
            )}
          </Virtualizer>
          {isPending && (
            <div className={styles.pending} data-testid="story-pending">
              <TypingDots />
              角色正在接续这一幕
            </div>
          )}
        </div>
      </div>
      {isAway && selectedIds.size === 0 && (
        <button type="button" className={styles.latest} onClick={scroll.scrollToNewest}>
          <Icon name="arrow_downward" size={15} />
          回到最新
        </button>
      )}
    </>
  )
}
