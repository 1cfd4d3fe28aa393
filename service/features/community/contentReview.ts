/*
 * Tells how the check of an agent's texts stands and takes the author's appeal against a
 * rejection. Both routes read safetyState on the agent's record, and the appeal is handed on to
 * appealReview together with the reason and the time.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { appealReview, findForbidden } from '../../shared/agentReviews'

/** The state of the safety check of an agent's texts. `agentReviews` starts the check. */
export default function addContentReview(service: Service) {
  const { state } = service
  const findAgent = (id: string) => {
    const agent = state.agents.get(id)
    if (!agent) throw refuse(404, '智能体不存在')
    return agent
  }
  const AGENT = { agent_type: 'text', agent_id: 'id' } as const

  service.get('/agent/content-review/status', { query: AGENT }, ({ query, userId }) => {
    const agent = findAgent(query.agent_id)
    // An agent without a state counts as 1, which allows chatting, as 3 does; 2 is a rejection.
    const { safetyState = 1 } = agent
    const isRejected = safetyState === 2
    // The passage is looked for anew at each query, but shown only while the agent is rejected.
    const { section, quote } = findForbidden(agent)
    return {
      state: safetyState,
      reason: isRejected ? '有一处内容需要修改，改好后重新保存就会再次检查。' : '',
      sections: isRejected ? [{ section, quote, decision: 'REJECT', reason: '含有联系方式' }] : [],
      manual_reason: agent.reviewNotes?.at(-1)?.type === 'appeal' ? 'APPEAL' : '',
      can_chat: safetyState === 1 || safetyState === 3,
      can_appeal: isRejected && agent.authorId === userId,
      side_items: [],
    }
  })

  service.post('/agent/content-review/appeal', { body: { ...AGENT, reason: 'text' } }, ({ user, body }) => {
    const agent = findAgent(body.agent_id)
    if (agent.authorId !== user.id) throw refuse(403, '只有作者可以申请复审')
    // The same two conditions as in can_appeal, so the offer and the route agree.
    if (agent.safetyState !== 2) throw refuse(400, '当前状态无需复审')
    appealReview(agent, body.reason, service.now())
  })
}
