/*
 * Offers what the user can do at the bottom of the match page, chosen in a fixed order. A step
 * that waits for the user gets the button that begins guessing, an active match gets the number
 * pad, and an ended one gets the button for the result. The panel stores nothing: picks are
 * written to the play and read back from its choice.
 */
import { useHolder } from '@/core/holders'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { ignoreEarlyPayment } from '@/ui/ignoreEarlyTaps'
import { canUserGuess, type DavinciMatch, isActive, isUserDeciding } from './davinciMatch'
import type { DavinciPlay } from './davinciPlay'
import styles from './GuessPanel.module.css'

/**
 * The figures 0 to 11, since each entry is its own index.
 */
const NUMBERS = Array.from({ length: 12 }, (_, number) => number)

function GuessPad({ match, play }: { match: DavinciMatch; play: DavinciPlay }) {
  const { tileId, number: chosen } = useHolder(play.choice)
  const isResting = useHolder(play.isResting)
  // Both conditions are needed: the board must allow a guess, and the play must have finished its
  // current work. Number keys and the guess button depend on it.
  const canGuess = canUserGuess(match) && isResting
  // With a tile selected and the number 7, the label reads "锁定 7 并猜牌". Until a tile is selected,
  // it asks for one instead of naming the number.
  const label = tileId ? `锁定 ${chosen} 并猜牌` : '选择暗牌'
  return (
    <>
      <div className={styles.numbers}>
        {NUMBERS.map((number) => (
          <button
            key={number}
            type="button"
            aria-label={`猜 ${number}`}
            aria-pressed={number === chosen}
            disabled={!canGuess}
            data-testid={`davinci-number-${number}`}
            onClick={() => play.pickNumber(number)}
          >
            {number}
          </button>
        ))}
      </div>
      <div className={styles.buttons} ref={ignoreEarlyPayment}>
        {isUserDeciding(match) && (
          <ActionButton
            label="收手"
            className={styles.stand}
            testId="davinci-stand"
            onTap={isResting ? () => void play.stand() : undefined}
          >
            收手
          </ActionButton>
        )}
        <ActionButton
          label={label}
          className={styles.main}
          busy={!isResting}
          spinnerSize={19}
          testId="davinci-guess"
          onTap={canGuess ? () => void play.guess() : undefined}
        >
          <span>{label}</span>
        </ActionButton>
      </div>
    </>
  )
}

interface GuessPanelProps {
  /**
   * The match page passes the board shown so far, so the button for the result can't appear ahead
   * of the step that ends the match.
   */
  match: DavinciMatch
  play: DavinciPlay
}

export function GuessPanel({ match, play }: GuessPanelProps) {
  const stage = useHolder(play.stage)
  return (
    <footer className={styles.panel} data-telling={stage ? '' : undefined}>
      {stage?.isForUser ? (
        <ActionButton
          label="我看清了，开始猜牌"
          className={`${styles.main} ${styles.ready}`}
          testId="davinci-ready"
          onTap={play.begin}
        >
          <Icon name="visibility" size={20} />
          我看清了，开始猜牌
        </ActionButton>
      ) : isActive(match) ? (
        <GuessPad match={match} play={play} />
      ) : (
        <ActionButton
          label="查看结算"
          className={`${styles.main} ${match.status === 'USER_WON' ? '' : styles.lost}`}
          testId="davinci-result"
          onTap={play.showResult}
        >
          <Icon name="emoji_events" size={20} />
          查看结算
        </ActionButton>
      )}
    </footer>
  )
}
