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
  /** What the service answered. */
  readonly poll?: PostPoll
}

/** The user's votes by post: the cards that show them come and go while one scrolls. */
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
        // it may have counted although its answer was lost; then each further one is refused
        const poll = isFailureTold(error) ? undefined : (await renewPost(postId))?.poll
        put(postId, { voting: false, poll: poll ?? before?.poll })
        if (!poll?.voted && !isFailureTold(error)) showSnack('投票失败，稍后再试')
      }
    },
  }
})

/** Neither a vote nor the end of a poll is taken back: a record that knows of one is the newest. */
export function usePoll(postId: string, recorded: PostPoll): { poll: PostPoll; voting: boolean } {
  const vote = useHolder(pollVotes.state, (all) => all.get(postId))
  return {
    poll: recorded.voted || recorded.closed || !vote?.poll ? recorded : vote.poll,
    voting: vote?.voting ?? false,
  }
}
