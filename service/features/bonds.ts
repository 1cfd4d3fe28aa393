import type { Service } from '../server'

/** What somebody and an agent have had together. */
export default function addBonds({ get, state }: Service) {
  get('/model/bond', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = state.agentFor(user.id, query.model_id)
    const chat = state.chats.find(({ userId, agentId }) => userId === user.id && agentId === agent.id)
    const said = chat?.messages.filter(({ from }) => from === 'user').length ?? 0
    const [first] = chat?.messages ?? []
    return {
      modelName: agent.name,
      avatarUrl: agent.avatarUrl,
      backgroundUrl: agent.pictureUrl,
      firstMetAt: first && said > 0 ? new Date(first.createdAt).toISOString().slice(0, 19).replace('T', ' ') : null,
      messageCount: said > 0 ? (chat?.messages.length ?? 0) : 0,
      affinity: said * 4,
      level: Math.floor((said * 4) / 50) + 1,
      activityValue: agent.chats,
    }
  })
}
