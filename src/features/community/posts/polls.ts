import { isFailureTold } from '@/core/api'
import { stateHolder, useHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'
import { votePoll } from './api'
import type { PostPoll } from './post'
import { renewPost } from './postLists'

interface PollVote {
  readonly voting: boolean
  /** The poll after the vote. */
  readonly poll?: PostPoll
}

/** The user's votes by post id. They are stored here, because cards are removed while the user scrolls. */
export const pollVotes = perUser(() => {
  const state = stateHolder<ReadonlyMap<string, PollVote>>(new Map())
  const put = (postId: string, vote: PollVote) => state.set((all) => new Map(all).set(postId, vote))
  return {
    state: state as Watchable<ReadonlyMap<string, PollVote>>,

    async vote(postId: string, optionId: string) {
      const before = state.get().get(postId)
      if (before?.voting) return
      haptic()
      put(postId, { ...before, voting: true })
      try {
        put(postId, { voting: false, poll: (await votePoll(postId, optionId)) ?? before?.poll })
      } catch (error) {
        // The vote may have counted although its answer got lost. The service then refuses further ones, so the poll is
        // loaded again.
        const poll = isFailureTold(error) ? undefined : (await renewPost(postId))?.poll
        put(postId, { voting: false, poll: poll ?? before?.poll })
        if (!poll?.voted && !isFailureTold(error)) showSnack('投票失败，稍后再试')
      }
    },
  }
})

/**
 * A vote can't be changed, and a closed poll stays closed. So a record that contains either is at least as new as the
 * answer to the vote.
 */
export function usePoll(postId: string, recorded: PostPoll): { poll: PostPoll; voting: boolean } {
  const vote = useHolder(pollVotes.state, (all) => all.get(postId))
  return {
    poll: recorded.voted || recorded.closed || !vote?.poll ? recorded : vote.poll,
    voting: vote?.voting ?? false,
  }
}
