/*
 * Shows an agent's stored review notes to its owner and hands appeals with the current time to
 * appealReview; both routes get the agent through findOwnAgent.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import { appealReview } from '../../shared/agentReviews'
import { findOwnAgent } from '../../shared/madeAgents'

/** The reasons why agents were rejected, and the authors' appeals. */
export default function addAgentReviewLog(service: Service) {
  service.get('/model/getAuditList', { query: { model_id: 'id' } }, ({ user, query }) => {
    const { reviewNotes = [] } = findOwnAgent(service, user, query.model_id)
    // The id is just the place in the list, counted from 1, so removing a note or putting one in
    // front would renumber the others.
    return reviewNotes.map(({ type, content, at }, place) => ({
      id: place + 1,
      type,
      content,
      order: place + 1,
      create_time: writeChinaTime(at),
    }))
  })

  service.post('/model/submitAudit', { body: { model_id: 'id', content: 'text' } }, ({ user, body }) =>
    appealReview(findOwnAgent(service, user, body.model_id), body.content, service.now()),
  )
}
