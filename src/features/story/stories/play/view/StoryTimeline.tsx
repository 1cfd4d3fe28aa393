/*
 * Draws the messages of a save as a scrolling list, with the title and introduction above the
 * first row and a typing notice below the last. Messages come from play.state and the selection
 * from play.selection; the list passes each message with the one before it, from which the
 * headings are worked out. Touches on a row go back to play as a selection change or open the line
 * menu. Scrolling near the start loads older lines, and scrolling away from the end brings up a
 * button that returns there.
 */
import { memo, type Ref, useImperativeHandle, useMemo, useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import { OlderRows } from '@/shared/talk/OlderRows'
import { useMessageTouch } from '@/shared/talk/selection'
import { TalkList, type TalkListHandle } from '@/shared/talk/TalkList'
import { TypingDots } from '@/ui/decorations/TypingDots'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { Icon } from '@/ui/Icon'
import { isOpeningLine, isStoredLine, type StoryMessage } from '../../records/storyMessage'
import type { StoryPlay } from '../storyPlay'
import { StoryTimelineEntry } from './StoryTimelineEntry'
import { openLineMenu } from './sheets/LineMenuSheet'
import styles from './timeline.module.css'

/** If the user is this far above the end, there is a button that leads back to it. */
const AWAY = 90

/** The heading above the first line of the opening, and above the first one of the user's own story. */
function dividerAbove(message: StoryMessage, before: StoryMessage | undefined): string | undefined {
  // Needs only the direct neighbour. For two opening lines followed by one of the user's, the
  // results are '开场', no heading, '你的故事'. A list that starts without an opening gets no heading,
  // because there is no line before the first.
  const wasOpening = before !== undefined && isOpeningLine(before)
  if (isOpeningLine(message)) return wasOpening ? undefined : '开场'
  return wasOpening ? '你的故事' : undefined
}

interface RowProps {
  play: StoryPlay
  message: StoryMessage
  /**
   * Passed as finished text instead of the previous message, so a change in that neighbour doesn't
   * redraw this row unless the heading changes too.
   */
  divider: string | undefined
  fallbackAvatar: string | undefined
  selected: boolean
}

/**
 * With memo, a row is drawn again only if one of its props changes, so selecting one line leaves
 * the others alone. This relies on a changed message arriving as a new object; one altered in
 * place would keep its old look.
 */
const Row = memo(function Row({ play, message, divider, fallbackAvatar, selected }: RowProps) {
  const touch = useMessageTouch({
    selection: play.selection,
    choose: () => play.toggleSelection(message),
    onRest: () => void openLineMenu(play, message),
  })
  // The appear style is for lines that aren't stored yet or are still streaming. Stored lines,
  // such as older ones loaded later, go without it.
  return (
    <>
      {divider && <p className={styles.divider}>{divider}</p>}
      <div
        {...touch}
        className={isStoredLine(message) && !message.streaming ? styles.item : `${styles.item} ${styles.appear}`}
        data-selected={selected ? '' : undefined}
        data-testid={`story-message-${message.id}`}
      >
        <StoryTimelineEntry message={message} fallbackAvatar={fallbackAvatar} />
      </div>
    </>
  )
})

/** All lines of a save. */
export function StoryTimeline({ play, ref }: { play: StoryPlay; ref?: Ref<TalkListHandle> }) {
  const messages = useHolder(play.state, (state) => state.messages)
  const selectedIds = useHolder(play.selection.ids)
  const sending = useHolder(play.state, (state) => state.sending)
  const openingPlaying = useHolder(play.state, (state) => state.openingPlaying)
  const save = useHolder(play.state, (state) => state.save)
  const [isAway, setAway] = useState(false)
  const list = useRef<TalkListHandle>(null)
  // The list handle is needed here for the button and also by the caller, so one local ref serves
  // both. It is passed on once, on mount, when TalkList has already filled it.
  useImperativeHandle(ref, () => list.current as TalkListHandle, [])
  // after a failure, older lines are only loaded again after a tap
  const loadOlder = () => {
    // Reads the flag at the moment of scrolling instead of subscribing to it. The retry in
    // TimelineTop calls play.loadOlder directly and so isn't held back by this check.
    if (!play.state.get().olderFailed) void play.loadOlder()
  }
  // Looks up pictures by agentId for messages that lack their own. Before a save is loaded the map
  // is empty.
  const avatars = useMemo(
    () => new Map(save?.characters.map(({ agentId, avatarUrl }) => [agentId, avatarUrl])),
    [save?.characters],
  )
  // The notice covers the gap between sending and the first streaming message. From then on that
  // message shows its own dots while it is empty, so the two don't appear together.
  const isPending = sending && !messages.some(({ streaming }) => streaming)
  return (
    <>
      <TalkList
        ref={list}
        rows={messages}
        label="故事"
        busy={sending}
        fromTop
        top={<TimelineTop play={play} />}
        end={isPending && <PendingScene />}
        onNearStart={loadOlder}
        onMove={(below) => setAway(below > AWAY)}
        // a tap only skips the opening, which also ends by itself, so it needs no button
        area={{ ...closeKeyboardOnDrag, onClick: openingPlaying ? play.skipOpening : undefined }}
        className={styles.content}
        testId="story-messages"
      >
        {(message, before) => (
          <Row
            key={message.id}
            play={play}
            message={message}
            divider={dividerAbove(message, before)}
            fallbackAvatar={avatars.get(message.senderId ?? '')}
            selected={selectedIds.has(message.id)}
          />
        )}
      </TalkList>
      {isAway && selectedIds.size === 0 && (
        <button type="button" className={styles.latest} onClick={() => list.current?.scrollToNewest()}>
          <Icon name="arrow_downward" size={15} />
          回到最新
        </button>
      )}
    </>
  )
}

const PendingScene = () => (
  <div className={styles.pending} data-testid="story-pending">
    <TypingDots />
    角色正在接续这一幕
  </div>
)

/**
 * Subscribes to the loading flags by itself. An introduction of only spaces is left out, and the
 * row for older lines exists only while hasOlder is true.
 */
function TimelineTop({ play }: { play: StoryPlay }) {
  const save = useHolder(play.state, (state) => state.save)
  const hasOlder = useHolder(play.state, (state) => state.hasOlder)
  const loadingOlder = useHolder(play.state, (state) => state.loadingOlder)
  const olderFailed = useHolder(play.state, (state) => state.olderFailed)
  return (
    <>
      <header className={styles.header}>
        <h2>{save?.title}</h2>
        {save?.introduction.trim() && <p>{save.introduction.trim()}</p>}
      </header>
      {hasOlder && <OlderRows loading={loadingOlder} failed={olderFailed} onRetry={() => void play.loadOlder()} />}
    </>
  )
}
