import { findLeftWork, leaveWork } from '@/shared/keptWork'

/** Where the device keeps what was written of an agent's role and not saved: an agent plays in many stories. */
export const keptRoleOf = (storyId = 'new', agentId = '') => `story-role:${storyId}:${agentId}`

/** A new story has its id now. */
export async function takeRolesAlong(storyId: string): Promise<void> {
  for (const { name: agentId, text, forget } of await findLeftWork(keptRoleOf())) {
    await leaveWork(keptRoleOf(storyId, agentId), text)
    await forget()
  }
}
