/*
 * Shows the record of a case as a list of host lines, echoes, results and speech bubbles.
 * `CaseTimeline` first filters the actions of the session, then looks up the seats for each row,
 * and `Entry` chooses the layout by the type of the action. While a statement is awaited, a bubble
 * with typing dots follows the last row.
 */
import { memo } from 'react'
import { TalkList } from '@/shared/talk/TalkList'
import { TypingDots } from '@/ui/decorations/TypingDots'
import { Icon } from '@/ui/Icon'
import styles from './CaseTimeline.module.css'
import { CaseAvatar } from './caseLook'
import { findSeat, isCaseOver, type MindCaseAction, type MindCaseParticipant, type MindCaseSession } from './mindCase'

const LABELS: Readonly<Record<string, string>> = {
  AGENT_STATEMENT: '记忆陈述',
  USER_STATEMENT: '记忆陈述',
  VOTE: '最终投票',
}

/**
 * The order of the checks matters: an answer keeps its label even if it is private, while other
 * private actions say that only the two can see them. A type without a label gives undefined, and
 * the bubble then has only a name.
 */
function labelOf({ actionType, isPrivate }: MindCaseAction): string | undefined {
  if (actionType === 'AGENT_ANSWER') return '回应质询'
  // a private question must not look like a public one
  if (actionType === 'USER_QUESTION' && !isPrivate) return '公开质询'
  return isPrivate ? '仅你们可见' : LABELS[actionType]
}

interface EntryProps {
  action: MindCaseAction
  /** the speaker, or for an echo the player whose memory it is */
  seat: MindCaseParticipant | undefined
  /** the player that the action is about */
  target: MindCaseParticipant | undefined
}

/**
 * React compares the action and both seats by reference, so a row is skipped only if the session
 * still contains the same objects.
 */
const Entry = memo(function Entry({ action, seat, target }: EntryProps) {
  const { actionType, content, isPrivate } = action
  if (actionType === 'HOST')
    return (
      <p className={styles.host}>
        <Icon name="theater_comedy" size={15} />
        {content}
      </p>
    )
  if (actionType === 'RESULT') return <p className={styles.result}>{content}</p>
  if (actionType === 'INSIGHT')
    return (
      <div className={styles.echo}>
        <Icon name="graphic_eq" size={20} />
        <p>
          <strong>{seat?.name ?? '这段记忆'} · 回声</strong>
          {content}
        </p>
      </div>
    )
  const label = labelOf(action)
  // An action without content, such as a vote, shows an arrow and the name of its target instead.
  return (
    <div className={styles.line} data-own={seat?.isSelf ? '' : undefined} data-private={isPrivate ? '' : undefined}>
      <CaseAvatar seat={seat} size={34} />
      <div className={styles.bubble}>
        <p>
          <strong>{seat?.isSelf ? '我' : seat?.name}</strong>
          {label}
        </p>
        {content || (target && `→ ${target.name}`)}
      </div>
    </div>
  )
})

/**
 * These types are kept without a known actor, since their layouts work without a speaker.
 */
const NARRATION = ['HOST', 'INSIGHT', 'RESULT']

interface CaseTimelineProps {
  session: MindCaseSession
  /** a statement has been requested. Its speaker may be unknown */
  isWaiting: boolean
  speaker: MindCaseParticipant | undefined
}

/** Everything that was said. Votes are hidden until the end. */
export function CaseTimeline({ session, isWaiting, speaker }: CaseTimelineProps) {
  const isOver = isCaseOver(session)
  // Other actions need a seat, or the bubble would have no name. A vote is dropped before the end
  // even if its voter is known.
  const rows = session.actions.filter(
    ({ actionType, actorId }) =>
      (actionType !== 'VOTE' || isOver) && (NARRATION.includes(actionType) || findSeat(session, actorId)),
  )
  return (
    <TalkList
      rows={rows}
      label="现场记录"
      busy={isWaiting}
      fromTop
      className={styles.timeline}
      testId="case-timeline"
      end={
        isWaiting && (
          <div className={styles.line}>
            <CaseAvatar seat={speaker} size={34} />
            <div className={`${styles.bubble} ${styles.typing}`}>
              <TypingDots />
            </div>
          </div>
        )
      }
    >
      {(action) => (
        <Entry
          action={action}
          seat={findSeat(session, action.actionType === 'INSIGHT' ? action.targetId : action.actorId)}
          target={findSeat(session, action.targetId)}
        />
      )}
    </TalkList>
  )
}
