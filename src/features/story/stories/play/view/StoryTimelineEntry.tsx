/*
 * Draws a single message in one of several shapes. Messages from the user go to OwnLine, which
 * shows a pill, a twist banner or a bubble; the rest become narration without a name or a
 * character's line with picture and name. The shape is derived from the message alone, and no
 * state is kept here.
 */
import type { CSSProperties } from 'react'
import { ActionText } from '@/shared/messageText'
import { TypingDots } from '@/ui/decorations/TypingDots'
import { isFromUser, isNarratorLine, type StoryMessage } from '../../records/storyMessage'
import { findTwistKind, type TwistKind } from '../../records/turns'
import { StoryAvatar } from './StoryAvatar'
import styles from './timeline.module.css'

const OWN_ACTION = 'rgb(255 255 255 / 72%)'
const OWN_ACTION_GROUND = 'color-mix(in srgb, var(--accent) 22%, transparent)'
const NARRATED_ACTION = '#c9b79c'
const SPOKEN_ACTION = 'var(--text-secondary)'

const TimelinePill = ({ text }: { text: string }) => <p className={styles.pill}>{text}</p>

/**
 * The colours of the twist reach the stylesheet as custom properties. The cast is needed because
 * CSSProperties doesn't know such names.
 */
const TwistBanner = ({ kind }: { kind: TwistKind }) => (
  <div className={styles.twist} style={{ '--primary': kind.primary, '--secondary': kind.secondary } as CSSProperties}>
    <small>你打出了剧情转折</small>
    <strong>{kind.label}</strong>
    <span>{kind.description}</span>
  </div>
)

function OwnLine({ message }: { message: StoryMessage }) {
  const { content, messageSource, failed } = message
  // Turns started by a button are recognised by their source first, so their content is not shown.
  if (messageSource === 'CONTINUE') return <TimelinePill text="▶ 让剧情继续" />
  if (messageSource === 'FINALE') return <TimelinePill text="✦ 你请导演为故事写下结局" />
  // A twist has no source of its own in these checks; it is found by its content.
  const twist = findTwistKind(content)
  if (twist) return <TwistBanner kind={twist} />
  return (
    <div className={styles.own}>
      <div className={failed ? styles.faded : undefined}>
        <ActionText text={content} actionColor={OWN_ACTION} actionBackground={OWN_ACTION_GROUND} />
      </div>
    </div>
  )
}

interface StoryTimelineEntryProps {
  message: StoryMessage
  /** The picture of the character, for lines without a picture. */
  fallbackAvatar?: string
}

/** Draws one line of a save, depending on who has said it. */
export function StoryTimelineEntry({ message, fallbackAvatar = '' }: StoryTimelineEntryProps) {
  if (isFromUser(message)) return <OwnLine message={message} />
  const { content, streaming, failed, senderName, avatarUrl } = message
  const isNarrator = isNarratorLine(message)
  const color = isNarrator ? NARRATED_ACTION : SPOKEN_ACTION
  // Dots stand in only until the first text arrives. An empty message that no longer streams gets
  // an empty text, not endless dots.
  const text = !content && streaming ? <TypingDots /> : <ActionText text={content} actionColor={color} />
  // Begins with a space because it is appended directly to another class name.
  const fade = failed ? ` ${styles.faded}` : ''
  if (isNarrator) return <div className={styles.narration + fade}>{text}</div>
  return (
    <div className={styles.character}>
      <StoryAvatar picture={avatarUrl.trim() ? avatarUrl : fallbackAvatar} name={senderName} size={39} />
      <div className={styles.words + fade}>
        <p className={styles.name}>{senderName}</p>
        {text}
      </div>
    </div>
  )
}
