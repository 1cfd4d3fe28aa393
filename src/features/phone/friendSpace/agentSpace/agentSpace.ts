import { asyncHolder } from '@/core/holders'
import { fetchAgentPosts, fetchSpaceOwner } from '../api'
import { spacePosts } from '../spacePosts'

/** An agent with the ids of what it has written. */
export const createAgentSpace = (agentId: string) =>
  asyncHolder(async () => {
    const [owner, postIds] = await Promise.all([
      fetchSpaceOwner(agentId),
      spacePosts.load(() => fetchAgentPosts(agentId)),
    ])
    return { owner, postIds }
  })
