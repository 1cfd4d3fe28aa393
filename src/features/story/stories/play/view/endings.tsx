/*
 * Builds the cards for a finished story or game and supplies the stage object through which play
 * logic can open dialogs without knowing about components. EndingFrame holds the layout that both
 * cards share, and each card fills in its emblem, label and buttons. A card doesn't act on a
 * choice itself: it closes its dialog, with a value in the case of a game, and the stage method
 * passes the outcome to its caller.
 */
import type { CSSProperties, ReactNode } from 'react'
import { type EndingRank, endingReachLine, type StoryEnding, type StoryGameState } from '@/shared/stories'
import { TextButton } from '@/ui/buttons'
import { EndingConfetti } from '@/ui/decorations/EndingConfetti'
import { Icon } from '@/ui/Icon'
import { showAppDialog, showConfirmSheet } from '@/ui/sheets'
import { StoryActionButton } from '../../StoryActionButton'
import { openStorySaveSheet } from '../../saves/StorySaveSheet'
import { GradeSeal } from '../game/GradeSeal'
import type { StoryStage } from '../playStore'
import styles from './endings.module.css'

interface EndingFrameProps {
  ending: StoryEnding
  rank: EndingRank | undefined
  emblem: ReactNode
  label: string
  /** Shown between the summary and the number of players with this ending. */
  children?: ReactNode
  /** The buttons that close the card. */
  actions: ReactNode
  testId: string
}

/**
 * The order of the parts is fixed here, while callers supply the emblem, extra content and
 * buttons. The colour of the ending's kind is set as a custom property on the card, so the
 * stylesheet can use it.
 */
function EndingFrame({ ending, rank, emblem, label, children, actions, testId }: EndingFrameProps) {
  const { kind, title, summary } = ending
  // May come out empty, in which case the line is left out.
  const reached = endingReachLine(ending, rank)
  return (
    <section className={styles.card} style={{ '--kind': kind.color } as CSSProperties} data-testid={testId}>
      {emblem}
      <p className={styles.kind}>{label}</p>
      <h2>「{title}」</h2>
      {summary.trim() && <p className={styles.summary}>{summary}</p>}
      {children}
      {reached && <p className={styles.reached}>{reached}</p>}
      {actions}
    </section>
  )
}

interface StoryEndingCardProps {
  ending: StoryEnding
  rank: EndingRank | undefined
  onClose: () => void
}

/** The ending of a story. The user can continue to play after it. */
function StoryEndingCard({ ending, rank, onClose }: StoryEndingCardProps) {
  const { kind, title } = ending
  // The frame puts the title in brackets without checking it, so an ending with an empty title
  // borrows the label of its kind. The copy leaves the original ending unchanged.
  return (
    <>
      <div className={styles.confetti}>
        <EndingConfetti color={kind.color} />
      </div>
      <EndingFrame
        ending={{ ...ending, title: title || kind.label }}
        rank={rank}
        emblem={<Icon name="auto_stories" size={40} className={styles.mark} />}
        label={`${kind.label} · ${kind.mark}`}
        actions={
          <div className={styles.action}>
            <StoryActionButton label="继续番外" icon="east" onTap={onClose} testId="story-ending-continue" />
          </div>
        }
        testId="story-ending-card"
      />
    </>
  )
}

/**
 * Adds the state of the game, which may be absent, and a second way out next to closing.
 */
interface GameEndingCardProps extends StoryEndingCardProps {
  game: StoryGameState | undefined
  onPlayAgain: () => void
}

/** The result of a game. */
function GameEndingCard({ ending, game, rank, onPlayAgain, onClose }: GameEndingCardProps) {
  const { rating, review, kind } = ending
  // Every extra here is optional: no rating means no seal, and no review means no paragraph. The
  // number of rounds is shown only together with the stats, so a game with an empty stats list
  // shows neither.
  return (
    <EndingFrame
      ending={ending}
      rank={rank}
      emblem={rating && <GradeSeal grade={rating} diameter={56} />}
      label={kind.label}
      actions={
        <>
          <div className={styles.action}>
            <StoryActionButton label="再来一局" onTap={onPlayAgain} testId="card-ending-play-again" />
          </div>
          <TextButton label="关闭" onTap={onClose} testId="card-ending-close" />
        </>
      }
      testId="card-ending-card"
    >
      {review && <p className={styles.review}>{review}</p>}
      {game && game.stats.length > 0 && (
        <>
          <ul className={styles.stats}>
            {game.stats.map(({ key, name, value }) => (
              <li key={key}>
                {name} {value}
              </li>
            ))}
          </ul>
          <p className={styles.rounds}>
            一共玩了 {game.round} {game.roundUnit}
          </p>
        </>
      )}
    </EndingFrame>
  )
}

// a tap beside an ending must not close it by accident
const OVER_ALL = { barrier: 0.8, dismissible: 'back' } as const

/**
 * Each method that shows a card or a confirmation returns a promise, so a caller can wait for the
 * user before it goes on.
 */
export const storyStage: StoryStage = {
  confirm: ({ title, body, label }) =>
    showConfirmSheet({
      title,
      message: body,
      confirmLabel: label,
      icon: 'warning_amber',
      confirmTestId: 'story-confirm',
    }),
  // Resolves once the card is closed, without a value, since continuing is the only choice it
  // offers.
  async showEnding(ending, rank) {
    await showAppDialog(({ close }) => <StoryEndingCard ending={ending} rank={rank} onClose={close} />, OVER_ALL)
  },
  openSaves: openStorySaveSheet,
  async showSettlement(ending, game, rank) {
    // The two buttons close the dialog with true or false, and that value becomes the result of
    // the await.
    const isAgain = await showAppDialog<boolean>(
      ({ close }) => (
        <GameEndingCard
          ending={ending}
          game={game}
          rank={rank}
          onPlayAgain={() => close(true)}
          onClose={() => close(false)}
        />
      ),
      OVER_ALL,
    )
    // Leaving with the back gesture is not a choice for another game. Comparing with true turns
    // every other outcome into false, so a new game starts only from its own button.
    return isAgain === true
  },
}
