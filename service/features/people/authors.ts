/*
 * Answers what a visitor sees and does on a person's page: details, public agents, blocking,
 * subscribing and asking for new agents. Blocks, ended follows and subscriptions are written to
 * the person records of the shared state, while requests for new agents live in a map of this
 * closure. The time of a subscription matters beyond this page, because the system notices compare
 * it with the creation time of agents.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { describeFrame } from '../../shared/describeFrame'
import { describeTitle } from '../../shared/describeTitle'
import type { Agent, Person } from '../../world/records'

const AGENTS_PER_PAGE = 12

/** The public page of a person. */
export default function addAuthors(service: Service) {
  const { state } = service
  /** The people who have asked an author for new agents today, by the author's id. */
  const updateRequests = new Map<string, Set<string>>()
  // Stores a new set at once, so that what the caller adds to it is kept. Merely asking for the
  // state also leaves an empty set behind.
  const setOf = (sets: Map<string, Set<string>>, id: string) => {
    const known = sets.get(id) ?? new Set()
    sets.set(id, known)
    return known
  }
  // Draws on publicAgents, so the counts can be lower than on the user's own profile, which uses
  // the whole of state.agents.
  const agentsOf = (authorId: string) => state.publicAgents().filter((agent) => agent.authorId === authorId)

  /** Unknown ids count as deleted accounts. */
  service.get('/user/getAuthorInfo', { query: { author_id: 'id' } }, ({ user, query }) => {
    const person = state.people.get(query.author_id)
    if (!person) return { user_name: '已注销用户', author_deleted: true }
    const made = agentsOf(person.id)
    return {
      user_id: person.id,
      display_id: person.displayId,
      user_name: person.name,
      avatar_url: person.avatarUrl,
      user_introduce: person.introduction,
      background_url: person.backgroundUrl ?? '',
      background_video_url: person.backgroundVideoUrl ?? '',
      ...describeFrame(person),
      connection_count: made.reduce((sum, { connections }) => sum + connections, 0),
      model_number: made.length,
      fan_count: [...state.people.values()].filter(({ follows }) => follows.has(person.id)).length,
      concern_count: person.follows.size,
      concern_status: user.follows.has(person.id),
      is_self: user.id === person.id,
      blocked_by_author: person.blocked.has(user.id),
      blocked_by_viewer: user.blocked.has(person.id),
      equipped_title: describeTitle(person),
    }
  })

  const describe = (agent: Agent) => ({
    model_id: agent.id,
    model_name: agent.name,
    avatar_url: agent.pictureUrl,
    model_introduction: agent.introduction,
    connect_count: agent.connections,
    pre_status: 1,
    profile_pinned_at: agent.pinnedAt ? writeChinaTime(agent.pinnedAt) : null,
  })

  service.get('/model/getAuthorModel', { query: { author_id: 'id', page: 'int' } }, ({ query }) => {
    // An unpinned agent counts as 0 and falls behind the pinned ones, among which the latest pin
    // leads; ties go to the newer agent. Sorting in place is fine because filter has returned a
    // new array.
    const pinnedFirst = agentsOf(query.author_id).sort(
      (one, other) => (other.pinnedAt ?? 0) - (one.pinnedAt ?? 0) || other.createdAt - one.createdAt,
    )
    // Pages count from 1 here: page 1 covers the places 0 to 11, page 2 those from 12 to 23. With
    // exactly 12 agents, has_more is already false on page 1.
    const end = query.page * AGENTS_PER_PAGE
    return { records: pinnedFirst.slice(end - AGENTS_PER_PAGE, end).map(describe), has_more: end < pinnedFirst.length }
  })

  /** Blocking also ends following, on both sides. */
  service.post('/user/block', { query: { user_id: 'id' } }, ({ user, query }) => {
    const person = state.people.get(query.user_id)
    if (!person) throw refuse(404, '用户不存在')
    if (person === user) throw refuse(400, '不能拉黑自己')
    user.blocked.set(person.id, service.now())
    user.follows.delete(person.id)
    person.follows.delete(user.id)
  })

  const author = { query: { author_id: 'id' } } as const
  const describeSubscription = (authorId: string, { subscriptions }: Person) => ({
    subscribed: subscriptions?.has(authorId) ?? false,
  })
  service.get('/author/subscription/state', author, ({ user, query }) => describeSubscription(query.author_id, user))
  service.post('/author/subscription/subscribe', author, ({ user, query }) => {
    // Copies the map, or starts an empty one if the user has none. Subscribing again moves the
    // time to now, so only agents created from then on can become new notices.
    user.subscriptions = new Map(user.subscriptions).set(query.author_id, service.now())
    return describeSubscription(query.author_id, user)
  })
  service.post('/author/subscription/unsubscribe', author, ({ user, query }) => {
    user.subscriptions?.delete(query.author_id)
    return describeSubscription(query.author_id, user)
  })

  service.get('/post/author/updateRequestState', author, ({ user, query }) => {
    const waiting = setOf(updateRequests, query.author_id)
    return {
      is_self: user.id === query.author_id,
      has_requested_today: waiting.has(user.id),
      today_count: waiting.size,
    }
  })
  service.post('/post/author/requestUpdate', { body: { author_id: 'id' } }, ({ user, body }) => {
    const waiting = setOf(updateRequests, body.author_id)
    // Must be read before the add, or even a first request would be answered with false. A
    // repeated request gives false and leaves the count as it was.
    const requested = !waiting.has(user.id)
    waiting.add(user.id)
    return { requested }
  })
}
