/*
 * Plays the end of a vote as a timed sequence in a dialog: a sealed card, then the votes one at a
 * time, then the card with the truth. One counter drives the whole sequence; a timer raises it,
 * and the visible card, the progress text, the back guard and the button all follow from it. Only
 * after the last step can the user close the dialog.
 */
import { useEffect, useState } from 'react'
import { useBackGuard } from '@/core/router'
import { haptic } from '@/platform/phone'
import { accentStyle } from '@/ui/accent'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { showAppDialog } from '@/ui/sheets'
import { AMBER, CaseAvatar, CORAL } from './caseLook'
import { findSeat, isWin, type MindCaseParticipant, type MindCaseSession, votesOf } from './mindCase'
import { headlineOf } from './TruthSheet'
import styles from './VoteReveal.module.css'

/**
 * Milliseconds for which a card stays before the next one turns.
 */
const EACH_VOTE = 1450
/**
 * Extra milliseconds on top of EACH_VOTE for the last vote, so the pause before the truth is 2100.
 */
const BEFORE_TRUTH = 650
/** The accent if the user has lost. */
const PALE = '#b3bfd0'

const VoteSeat = ({ seat, caption }: { seat: MindCaseParticipant | undefined; caption: string }) => (
  <div className={styles.seat}>
    <CaseAvatar seat={seat} size={62} />
    <strong>{seat?.name ?? '未知'}</strong>
    <span>{caption}</span>
  </div>
)

/**
 * Falls back to a placeholder avatar and "未知" if the holder's seat isn't found, and takes its
 * headline from the same table as the truth sheet.
 */
function TruthCard({ session }: { session: MindCaseSession }) {
  const { outcome } = session
  const holder = findSeat(session, outcome.holderId)
  return (
    <div className={`${styles.card} ${styles.truth}`}>
      <CaseAvatar seat={holder ?? { name: '未知', avatarUrl: undefined }} size={72} />
      <span>错位记忆者</span>
      <h2>{holder?.name ?? '未知'}</h2>
      <strong>{headlineOf(outcome.outcome)}</strong>
      <p>{outcome.score} 分</p>
      <p>{outcome.closingLine}</p>
    </div>
  )
}

/**
 * The shown card is keyed by the counter, so React mounts a new element at each step instead of
 * updating the old one.
 */
function VoteRevealView({ session, close }: { session: MindCaseSession; close: () => void }) {
  const votes = votesOf(session)
  // Counts steps, not just votes. With 3 votes, 0 is the sealed card, 1 to 3 are the votes and 4
  // is the truth; the progress text caps it at 3.
  const [turned, setTurned] = useState(0)
  const isFinished = turned > votes.length
  // Undefined at step 0, where the index is -1, which selects the sealed card. It is undefined
  // again at the last step, so isFinished has to be tested first.
  const vote = votes[turned - 1]
  // the user can't go back until all votes and the truth have been shown
  useBackGuard(() => isFinished)
  // Each run sets a single timer, and the changed counter starts the next run. Depending on the
  // length and not on the array keeps a render with a newly built array from restarting the wait.
  useEffect(() => {
    // Ends the chain once the truth is shown; without it the counter would go on rising.
    if (turned > votes.length) return
    // With 3 votes the waits are 1450 three times and then 2100, so the truth comes after 6450 ms.
    // With no votes the first wait is already 2100 and leads straight to the truth.
    const wait = turned === votes.length ? EACH_VOTE + BEFORE_TRUTH : EACH_VOTE
    // The phone vibrates when a vote turns, but not when the truth card appears.
    const timer = setTimeout(() => {
      if (turned < votes.length) haptic('medium')
      setTurned(turned + 1)
    }, wait)
    // Stops the pending step if the dialog goes away first.
    return () => clearTimeout(timer)
  }, [turned, votes.length])
  return (
    <section
      aria-label="投票揭晓"
      className={styles.view}
      style={accentStyle(isWin(session.outcome.outcome) ? AMBER : PALE)}
    >
      <h1>逐席揭票</h1>
      <p>
        {Math.min(turned, votes.length)} / {votes.length}
      </p>
      <div key={turned} className={styles.shown}>
        {isFinished ? (
          <TruthCard session={session} />
        ) : vote ? (
          <div className={styles.card}>
            <div className={styles.seats}>
              <VoteSeat seat={findSeat(session, vote.actorId)} caption="投票者" />
              <Icon name="arrow_forward" size={30} color={CORAL} />
              <VoteSeat seat={findSeat(session, vote.targetId)} caption="锁定" />
            </div>
            <p>{vote.content}</p>
          </div>
        ) : (
          <div className={`${styles.card} ${styles.sealed}`}>
            <Icon name="how_to_vote" size={42} color={CORAL} />
            <strong>等待第一张票</strong>
          </div>
        )}
      </div>
      <ActionButton
        label="回到完整真相"
        className={styles.back}
        testId="case-revealed"
        onTap={isFinished ? close : undefined}
      >
        回到完整真相
      </ActionButton>
    </section>
  )
}

/** Shows the votes one by one, and then whose memory was the wrong one. */
export const showVoteReveal = (session: MindCaseSession) =>
  showAppDialog(({ close }) => <VoteRevealView session={session} close={() => close()} />, {
    barrier: 0.95,
    dismissible: 'back',
    width: 390,
  })
