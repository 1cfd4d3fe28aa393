/*
 * Shows a post's poll and sends the user's vote. `usePoll` chooses between the recorded poll and
 * the one stored after a vote, `PollCard` draws it, and a tap goes to `pollVotes`, whose change
 * renders the block again.
 */
import { Icon } from '@/ui/Icon'
import styles from './PostPollBlock.module.css'
import { pollVotes, usePoll } from './polls'
import type { PollOption, PostPoll } from './post'

/** Shows buttons until the user has voted, and then the results. */
export function PostPollBlock({ postId, poll: recorded }: { postId: string; poll: PostPoll }) {
  const { poll, voting } = usePoll(postId, recorded)
  return <PollCard poll={poll} busy={voting} onVote={(optionId) => void pollVotes.vote(postId, optionId)} />
}

interface PollCardProps {
  poll: PostPoll
  busy: boolean
  onVote: (optionId: string) => void
}

function PollCard({ poll, busy, onVote }: PollCardProps) {
  // A closed poll shows its results also to users who haven't voted.
  const isDecided = poll.voted || poll.closed
  // Closed wins over voted. The empty text for an open poll with a vote is filtered out of the
  // footer, so no separator is left at its end.
  const state = poll.closed ? '已结束' : poll.voted ? '' : '投票后可见结果'
  return (
    <section className={styles.poll} data-testid="post-poll">
      <h3 className={styles.question}>
        <Icon name="poll" size={16} />
        <span>{poll.question}</span>
      </h3>
      {poll.options.map((option) =>
        isDecided ? (
          <ResultBar key={option.optionId} option={option} poll={poll} />
        ) : (
          <button
            key={option.optionId}
            type="button"
            className={styles.option}
            disabled={busy}
            onClick={() => onVote(option.optionId)}
          >
            <span>{option.text}</span>
          </button>
        ),
      )}
      <p className={styles.footer}>{[`${poll.totalVotes} 人参与`, state].filter(Boolean).join(' · ')}</p>
    </section>
  )
}

function ResultBar({ option, poll }: { option: PollOption; poll: PostPoll }) {
  // Without votes the share is 0 instead of NaN. The limits keep the bar within its box if the
  // counts disagree: 3 of 4 votes give 0.75 and 75%, 5 of 4 give 100%.
  const share = poll.totalVotes > 0 ? Math.min(1, Math.max(0, option.voteCount / poll.totalVotes)) : 0
  const isMine = option.optionId === poll.myOptionId
  return (
    <div className={styles.result} data-mine={isMine ? '' : undefined}>
      <i style={{ transform: `scaleX(${share})` }} />
      {isMine && <Icon name="check_circle" size={15} label="你的选择" />}
      <span>{option.text}</span>
      <b>{Math.round(share * 100)}%</b>
    </div>
  )
}
