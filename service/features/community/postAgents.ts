/*
 * Lists agents for a post and tells whether each may be recommended. One judgement serves both the
 * list and the single query, so they can't disagree. The list is wider than the permission: an
 * agent with too few messages still appears, with the reason why it can't be chosen yet.
 */
import type { Service } from '../../server'
import { countSaid } from '../../shared/sharedPast'
import type { Agent, Person } from '../../world/records'

const NEEDED_MESSAGES = 5

/** The agents that a user may recommend in a post: their own, and those with whom they have talked enough. */
export default function addPostAgents({ get, state }: Service) {
  const countMessages = (user: Person, agent: Agent) => countSaid(state, user.id, agent.id)
  // Gives undefined when nothing stands in the way. The status is tested before ownership, so even
  // the author can't recommend an agent whose status is set.
  const judge = (user: Person, agent: Agent | undefined) => {
    if (!agent) return { code: '40064', reason: '' }
    if (agent.status) return { code: '40062', reason: '这个智能体暂未公开，不能推荐' }
    const isKnown = agent.authorId === user.id || countMessages(user, agent) >= NEEDED_MESSAGES
    return isKnown ? undefined : { code: '40063', reason: '和 TA 聊满 5 句后才能推荐' }
  }

  const query = { tab: 'text', keyword: 'text?', page: 'int', size: 'int' } as const
  get('/post/agent-candidates', { query }, ({ user, query: { tab, keyword = '', page, size } }) => {
    const isOwn = (agent: Agent) => agent.authorId === user.id
    // Any tab other than 'own' lists agents with at least one counted message, which can include
    // the user's own.
    const candidates = [...state.agents.values()].filter(
      (agent) => (tab === 'own' ? isOwn(agent) : countMessages(user, agent) > 0) && agent.name.includes(keyword),
    )
    const items = candidates.slice((page - 1) * size, page * size).map((agent) => {
      const refusal = judge(user, agent)
      return {
        model_id: agent.id,
        name: agent.name,
        avatar_url: agent.avatarUrl,
        intro: agent.introduction,
        connect_count: agent.connections,
        relation: isOwn(agent) ? 'OWN' : 'LINKED',
        eligible: !refusal,
        ineligible_reason: refusal?.reason ?? null,
      }
    })
    // With 25 candidates and a size of 10, page 2 has more to follow, since 20 is below 25, and
    // page 3 has not.
    return { items, has_more: page * size < candidates.length, require_agent: true }
  })

  get('/post/agent-eligibility', { query: { model_id: 'id' } }, ({ user, query: { model_id } }) => {
    const refusal = judge(user, state.agents.get(model_id))
    return { eligible: !refusal, reason_code: refusal?.code ?? null, message: refusal?.reason ?? '' }
  })
}
