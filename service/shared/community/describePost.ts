/*
 * Turns a post into the record that a given user sees, together with its poll and the agent it
 * recommends. The user matters throughout: likes, follows, the vote and the number of comments
 * depend on who asks. `describePost` doesn't check `isVisibleTo`, so a private post is described
 * like any other.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import type { Agent, Person, Post } from '../../world/records'
import { visibleTo } from '../commentBoard'
import { describeFrame } from '../describeFrame'
import { titleFields } from '../describeTitle'

export const isVisibleTo = (post: Post, userId: string) => !post.isPrivate || post.authorId === userId

/**
 * The post is needed for the badge, which tells whether the post's author also made the agent. An
 * agent with any status is described as unavailable, but not left out.
 */
const describeAgent = (agent: Agent, post: Post) => ({
  model_id: agent.id,
  name: agent.name,
  avatar_url: agent.avatarUrl,
  intro: agent.introduction,
  connect_count: agent.connections,
  badge: agent.authorId === post.authorId ? 'AUTHOR' : 'RECOMMEND',
  card_type: agent.kind === 'STANDARD' ? null : agent.kind,
  content_review_state: agent.safetyState ?? 1,
  available: agent.status === undefined,
  unavailable_reason: agent.status ? '作者暂时收起了这个智能体' : null,
})

function describePoll({ id, poll }: Post, userId: string) {
  if (!poll) return null
  // A vote is the index of an option. Index 0 is a real vote, so the checks below compare with
  // undefined. For post 7, a vote of 1 gives "7-1", the id of the second option.
  const mine = poll.votes.get(userId)
  return {
    poll_id: `poll-${id}`,
    question: poll.question,
    options: poll.options.map((text, index) => ({
      option_id: `${id}-${index}`,
      option_text: text,
      vote_count: poll.counts[index],
    })),
    total_votes: poll.counts.reduce((sum, count) => sum + count, 0),
    voted: mine !== undefined,
    closed: poll.hasEnded === true,
    my_option_id: mine === undefined ? null : `${id}-${mine}`,
  }
}

export function describePost({ state }: Pick<Service, 'state'>, post: Post, user: Person) {
  const author = state.people.get(post.authorId)
  const frame = describeFrame(author)
  // An agent that is no longer in the world gives null below, as if the post had none.
  const agent = post.agentId ? state.agents.get(post.agentId) : undefined
  // The comment count includes replies: two visible comments, one with three visible replies, make
  // 5. A comment that the user can't see takes its replies out of the count too.
  return {
    post_id: post.id,
    author_id: post.authorId,
    author_name: author?.name,
    author_avatar_url: author?.avatarUrl ?? '',
    author_avatar_frame_key: frame.avatar_frame_key,
    author_avatar_frame_url: frame.avatar_frame_url,
    author_deleted: !author,
    ...titleFields(author),
    create_at: writeChinaTime(post.createdAt),
    content: post.text,
    content_url: post.pictureUrl ?? null,
    post_like_count: post.likes,
    post_comment_count: visibleTo(user, post.comments).reduce(
      (sum, { replies }) => sum + 1 + visibleTo(user, replies).length,
      0,
    ),
    has_like: post.likedBy.has(user.id),
    has_follow: user.follows.has(post.authorId),
    is_self: post.authorId === user.id,
    is_official: post.isOfficial === true,
    pinned_at: post.isPinned ? writeChinaTime(post.createdAt) : null,
    visibility: post.isPrivate ? 'PRIVATE' : 'PUBLIC',
    review_status: 'APPROVED',
    poll: describePoll(post, user.id),
    agent: agent ? describeAgent(agent, post) : null,
  }
}
