/*
 * Serves the list of recommended agents and the tags, and takes the user's reactions: dislikes,
 * votes and follows. A dislike goes into a set per user that the list reads on the next request;
 * these sets live in memory only. Votes and follows change the agent and the user directly, and
 * describe reads them back for the list.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { countComments } from '../../shared/commentBoard'
import { chanceOf } from '../../world/chance'
import { isBlockBetween } from '../../world/makeWorld'
import type { Agent, Person } from '../../world/records'

/** The recommendations on the home page and in the square. */
export default function addAgents(service: Service) {
  const { state } = service
  const unwanted = new Map<string, Set<string>>()
  // Stores the set even when it is only read, so that callers may add to what they get.
  const unwantedOf = (userId: string) => {
    const known = unwanted.get(userId) ?? new Set()
    unwanted.set(userId, known)
    return known
  }

  const describe = (agent: Agent, user: Person) => ({
    model_id: agent.id,
    model_name: agent.name,
    model_introduction: agent.introduction,
    card_type: agent.kind === 'STANDARD' ? null : agent.kind,
    tag_names: agent.tags.map((name, index) => ({ id: index + 1, name })),
    comment_count: countComments(agent, user),
    like_count: agent.likes,
    connect_count: agent.connections,
    background_color: agent.color,
    avatar_url: agent.pictureUrl,
    background_video_url: agent.videoUrl ?? null,
    author_id: agent.authorId,
    concern_status: user.follows.has(agent.authorId),
    content_review_state: agent.safetyState ?? 1,
  })

  /** One place of ten is for agents whose authors have bought a heat card. */
  function placeHeated(agents: readonly Agent[]): Agent[] {
    const isHeated = ({ heatedUntil = 0 }: Agent) => heatedUntil > service.now()
    const placed = agents.filter((agent) => !isHeated(agent))
    // Heated agents go to the indexes 4, 14, 24 and so on. The step of ten already counts those
    // inserted before, so the order of insertion matters. If the list is too short, splice
    // appends: with 12 other agents the second heated one lands at the end, at index 13.
    for (const [index, agent] of agents.filter(isHeated).entries()) placed.splice(index * 10 + 4, 0, agent)
    return placed
  }

  service.get(
    '/model/random-list',
    {
      query: {
        page: 'int',
        size: 'int',
        gender: 'text',
        tag: 'text',
        sort: 'text?',
        recommendation_batch: 'int?',
        card_type: 'text?',
      },
    },
    ({ user, query }) => {
      const { page, size, gender, tag, sort = 'recommend', recommendation_batch: batch = 0, card_type } = query
      const hidden = unwantedOf(user.id)
      const found = state
        .publicAgents(user)
        .filter(
          (agent) =>
            !hidden.has(agent.id) &&
            (gender === '全部' || agent.gender === gender) &&
            (tag === '全部' || agent.tags.includes(tag)) &&
            (!card_type || agent.kind === card_type),
        )
      // The sort is ascending, so dates and likes are negated to put the newest and the most liked
      // first. A sort that is not listed here, 'recommend' among them, uses the shuffled order.
      const orders: Record<string, (agent: Agent) => number> = {
        latest: (agent) => -agent.createdAt,
        hot: (agent) => -agent.likes,
        neutral: (agent) => Number(agent.id),
      }
      // The seed holds the batch and the agent but not the page, so the pages of one batch can
      // follow one order. A client has to send the same batch while it turns pages. Batch 0, also
      // the default, sorts by id.
      const shuffled = (agent: Agent) => (batch ? chanceOf(`${batch}:${agent.id}`).between(0, 1e5) : Number(agent.id))
      const order = orders[sort] ?? shuffled
      const sorted = found.sort((a, b) => order(a) - order(b))
      const listed = sort === 'recommend' ? placeHeated(sorted) : sorted
      // Pages count from 1: page 2 of size 20 starts at index 20. placeHeated only moves agents,
      // so the length of found also holds for listed.
      const start = (page - 1) * size
      return {
        items: listed.slice(start, start + size).map((agent) => describe(agent, user)),
        has_more: start + size < found.length,
      }
    },
  )

  /** The most used tags first. */
  service.get('/model/discovery-tags', () => {
    const counts = new Map<string, number>()
    // No user is passed, so the counts are the same for everyone who asks.
    for (const { tags } of state.publicAgents()) for (const name of tags) counts.set(name, (counts.get(name) ?? 0) + 1)
    return [...counts].sort(([, a], [, b]) => b - a).map(([name, model_count]) => ({ name, model_count }))
  })

  const findAgent = (id: string) => {
    const agent = state.agents.get(id)
    if (!agent) throw refuse(404, '智能体不存在')
    return agent
  }

  service.post(
    '/model/recommendation-event',
    { body: { model_id: 'text', event_type: 'text' } },
    ({ user, body: { model_id, event_type } }) => {
      // Called for its refusal alone, so that no unknown ids get into the sets. An IMPRESSION is
      // accepted and leaves no trace.
      findAgent(model_id)
      if (event_type === 'UNLIKE') unwantedOf(user.id).add(model_id)
      else if (event_type !== 'IMPRESSION') throw refuse(400, '事件类型错误', { wrong: `event_type ${event_type}` })
    },
  )

  service.post('/model/voteModel', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = findAgent(query.model_id)
    // Map.delete tells whether there was a vote, so this one call withdraws an old vote and
    // decides the direction. Each request flips the state; sending it twice restores it. The
    // number of likes is kept apart from likedBy and must change with it.
    const isLiked = !agent.likedBy.delete(user.id)
    if (isLiked) agent.likedBy.set(user.id, service.now())
    agent.likes += isLiked ? 1 : -1
    return { liked: isLiked, like_count: agent.likes }
  })

  const follow = (path: string, isWanted: boolean) =>
    service.post(path, { query: { author_id: 'id' } }, ({ user, query: { author_id } }) => {
      if (!state.people.has(author_id)) throw refuse(404, '用户不存在')
      if (author_id === user.id) throw refuse(400, '不能关注自己')
      // A block stops only new follows; unfollowing stays possible.
      if (isWanted && isBlockBetween(state.people, user.id, author_id)) throw refuse(403, '拉黑期间不能关注')
      // Following again keeps the time of the first follow.
      if (!isWanted) user.follows.delete(author_id)
      else if (!user.follows.has(author_id)) user.follows.set(author_id, service.now())
    })
  follow('/notice/ensureFollowUser', true)
  follow('/notice/unfollowUser', false)
}
