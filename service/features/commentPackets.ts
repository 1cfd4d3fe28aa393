import type { Service } from '../server'

/** Coins that authors hand out in the comments. One runs, with the second agent. */
export default function addCommentPackets({ get, state }: Service) {
  get('/comment/red-packet/active', { query: { model_id: 'id' } }, ({ query }) => {
    const agent = state.agents.get(query.model_id)
    if (agent?.id !== '10002') return null
    return {
      id: '81001',
      model_id: agent.id,
      author_id: agent.authorId,
      total_amount: 200,
      total_count: 20,
      remain_count: 7,
      mode: 'RANDOM',
      blessing: '谢谢你们陪她查完第一案。',
      status: 'ACTIVE',
      grabbed: false,
      can_grab: true,
    }
  })
}
