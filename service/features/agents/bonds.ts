/*
 * Sums up a user's chat with an agent from the lines between them, with the affinity that
 * describeAffinity derives from the same lines. Until the user has said something, they count as
 * not having met.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import { describeAffinity } from '../../shared/describeAffinity'
import { linesBetween } from '../../shared/sharedPast'

/** The history of a user and an agent: when they met, how much they have talked, and their affinity. */
export default function addBonds({ get, state, now }: Service) {
  get('/model/bond', { query: { model_id: 'id' } }, ({ user, query }) => {
    const agent = state.agentFor(user.id, query.model_id)
    const lines = linesBetween(state, user.id, agent.id)
    const hasTalked = lines.some(({ from }) => from === 'user')
    // Without lines this is Infinity, which is never written out because hasTalked is false then.
    // The agent's own lines count too.
    const firstMetAt = Math.min(...lines.map(({ createdAt }) => createdAt))
    const { affinity, level } = describeAffinity(lines, now())
    return {
      modelName: agent.name,
      avatarUrl: agent.avatarUrl,
      backgroundUrl: agent.pictureUrl,
      firstMetAt: hasTalked ? writeChinaTime(firstMetAt).slice(0, 19).replace('T', ' ') : null,
      messageCount: hasTalked ? lines.length : 0,
      affinity,
      level,
      activityValue: agent.lines,
    }
  })
}
