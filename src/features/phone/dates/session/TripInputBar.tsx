/*
 * Lets the user continue an active date by choosing a suggestion or writing a line, or end it when
 * the turns are used up. Both ways of answering call open.say, with the chosen text or without an
 * argument for the written one. While an action runs or an event is pending, suggestions disappear
 * and the field and its button are blocked.
 */
import type { CSSProperties } from 'react'
import { TalkInput } from '@/shared/talk/TalkInput'
import { ActionButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { type DateSession, hasPendingEvent, hasUsedTurns, latestChoices } from '../records/session'
import type { OpenDate } from './dateSession'
import styles from './TripInputBar.module.css'

interface TripInputBarProps {
  date: DateSession
  open: OpenDate
  isBusy: boolean
}

export function TripInputBar({ date, open, isBusy }: TripInputBarProps) {
  const { turnCount, maxTurns } = date
  // Wider than isBusy, which covers only an action started on this page. The spinners follow
  // isBusy, while taps are blocked for either reason.
  const isWaiting = isBusy || hasPendingEvent(date)
  // Replaces the whole input, so no further line can be sent from here. The button still waits for
  // a pending event before it calls finish.
  if (hasUsedTurns(date))
    return (
      <footer className={`${styles.bar} ${styles.farewell}`}>
        <div>
          <b>这段行程走到告别时刻了</b>
          <small>结束行程后会生成本次共同回忆</small>
        </div>
        <ActionButton
          className={styles.finish}
          label="生成回忆"
          busy={isBusy}
          testId="date-finish-at-turn-limit"
          onTap={isWaiting ? undefined : () => void open.finish()}
        >
          <Icon name="auto_awesome" size={16} />
          <span>生成回忆</span>
        </ActionButton>
      </footer>
    )
  const choices = isWaiting ? [] : latestChoices(date)
  // The share of turns for the progress line: 5 of 20 gives 0.25, shown as 25%. Math.min stops it
  // at 1 if the count exceeds the limit, and the check avoids dividing by zero when there is no
  // limit.
  const used = maxTurns > 0 ? Math.min(1, turnCount / maxTurns) : 0
  return (
    <footer className={styles.bar}>
      {choices.length > 0 && (
        <div className={styles.choices}>
          {choices.map((choice) => (
            <Tappable key={choice} className={styles.choice} testId="date-choice" onTap={() => void open.say(choice)}>
              {choice}
            </Tappable>
          ))}
        </div>
      )}
      <TalkInput
        text={open.input}
        className={styles.row}
        fieldClassName={styles.field}
        hint={isWaiting ? '等这一刻结束…' : '说点什么'}
        label="说点什么"
        maxLength={300}
        maxLines={4}
        disabled={isWaiting}
        testId="date-line"
      >
        <ActionButton
          className={styles.send}
          label="发送"
          title="发送"
          busy={isBusy}
          testId="date-send"
          onTap={isWaiting ? undefined : () => void open.say()}
        >
          <Icon name="send" size={20} />
        </ActionButton>
      </TalkInput>
      <p className={styles.turns} style={{ '--used': `${used * 100}%` } as CSSProperties}>
        <i />
        {turnCount}/{maxTurns}
      </p>
    </footer>
  )
}
