import { asyncHolder } from '@/core/holders'
import { fetchAgentPosts, fetchSpaceOwner } from '../api'
import { spacePosts } from '../spacePosts'

/** Loads the agent and the ids of its posts. */
export const createAgentSpace = (agentId: string) =>
  asyncHolder(async () => {
    const [owner, postIds] = await Promise.all([
      fetchSpaceOwner(agentId),
      spacePosts.load(() => fetchAgentPosts(agentId)),
    ])
    return { owner, postIds }
  })
