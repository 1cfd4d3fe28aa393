/*
 * Answers one query with figures drawn from the user's chat with an agent; without a chat,
 * affinity is worked out over an empty message list.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../server'
import { describeAffinity } from '../shared/describeAffinity'

/** What somebody and an agent have had together. */
export default function addBonds({ get, state, now }: Service) {
  get('/model/bond', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = state.agentFor(user.id, query.model_id)
    const chat = state.chats.find(({ userId, agentId }) => userId === user.id && agentId === agent.id)
    const said = chat?.messages.filter(({ from }) => from === 'user').length ?? 0
    const [first] = chat?.messages ?? []
    const { affinity, level } = describeAffinity(chat ?? { messages: [] }, now())
    // A past in which the user never spoke counts as none: three messages from the agent and none
    // from the user give a null firstMetAt and a messageCount of 0.
    return {
      modelName: agent.name,
      avatarUrl: agent.avatarUrl,
      backgroundUrl: agent.pictureUrl,
      firstMetAt: first && said > 0 ? writeChinaTime(first.createdAt).slice(0, 19).replace('T', ' ') : null,
      messageCount: said > 0 ? (chat?.messages.length ?? 0) : 0,
      affinity,
      level,
      activityValue: agent.lines,
    }
  })
}
