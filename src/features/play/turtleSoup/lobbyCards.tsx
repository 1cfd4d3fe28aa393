/*
 * Draws the lobby's cards for stories and for games. They hold no state: what is chosen and what a
 * tap does come from the lobby page. Both session cards take a `TurtleSoupSummary` and use
 * `hostOf` to get the shape that the avatar needs.
 */
import { accentStyle } from '@/ui/accent'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { GameAvatar } from '../games'
import styles from './lobbyCards.module.css'
import { AMBER, GREEN, GREY } from './soupLook'
import { hostOf, isSessionSolved } from './turtleSoup'
import type { TurtleSoupPuzzle, TurtleSoupSummary } from './turtleSoupHome'

interface PuzzleCardProps {
  puzzle: TurtleSoupPuzzle
  /**
   * Counted from 0. It decides only the number and the colour, while the choice itself goes by the
   * story's key.
   */
  place: number
  isChosen: boolean
  onTap: () => void
}

/**
 * Place 0 is shown as 01 in green, place 1 as 02 in amber, and place 9 as 10 in amber again.
 * `aria-pressed` tells screen readers about the choice, which is otherwise visible only in the
 * icon and the words.
 */
export const PuzzleCard = ({ puzzle, place, isChosen, onTap }: PuzzleCardProps) => (
  <button
    type="button"
    className={styles.puzzle}
    style={accentStyle(place % 2 === 0 ? GREEN : AMBER)}
    aria-label={`汤面 ${puzzle.title}`}
    aria-pressed={isChosen}
    data-testid="soup-puzzle"
    onClick={onTap}
  >
    <span className={styles.top}>
      <span className={styles.number}>{String(place + 1).padStart(2, '0')}</span>
      <Icon name={isChosen ? 'check_circle' : 'radio_button_unchecked'} size={20} />
    </span>
    <strong>{puzzle.title}</strong>
    <span className={styles.surface}>{puzzle.surface}</span>
    <span className={styles.state}>{isChosen ? '本局已选择' : '点击选择'}</span>
  </button>
)

interface SessionCardProps {
  session: TurtleSoupSummary
  onTap: () => void
}

export const ActiveSessionCard = ({ session, onTap }: SessionCardProps) => (
  <Tappable className={styles.active} testId="soup-active" onTap={onTap}>
    <GameAvatar friend={hostOf(session)} size={52} />
    <span className={styles.words}>
      <span className={styles.running}>正在进行</span>
      <strong>{session.puzzleTitle}</strong>
      <span>
        {session.agentName}主持 · {session.questionCount}/{session.maxQuestions}问
      </span>
    </span>
    <Icon name="play_circle" size={34} color={GREEN} />
  </Tappable>
)

/**
 * An unsolved game shows its number of questions instead of an outcome, whatever the reason for
 * its end. The test id contains the session's id, so each card in the list can be found on its
 * own.
 */
export function RecentSessionCard({ session, onTap }: SessionCardProps) {
  const isSolved = isSessionSolved(session)
  const color = isSolved ? GREEN : GREY
  return (
    <Tappable className={styles.recent} testId={`soup-${session.id}`} onTap={onTap}>
      <span className={styles.top}>
        <GameAvatar friend={hostOf(session)} size={34} />
        <span className={styles.host}>{session.agentName}</span>
        <Icon name={isSolved ? 'verified' : 'nights_stay'} size={18} color={color} />
      </span>
      <strong>{session.puzzleTitle}</strong>
      <span style={{ color }}>{isSolved ? '已还原真相' : `${session.questionCount} 次提问`}</span>
    </Tappable>
  )
}
