import type { Friend } from '../world/phone'

/** A friend on the lists from which games, dates and letters let one choose. */
export const describeFriend = ({ agent, remark }: Friend) => ({
  modelId: agent.id,
  name: remark || agent.name,
  avatarUrl: agent.avatarUrl,
  // that of some is a whole page
  signature: agent.hasBeauty ? '' : agent.introduction,
})
