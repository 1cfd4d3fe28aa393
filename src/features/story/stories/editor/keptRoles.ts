import { findLeftWork, leaveWork } from '@/shared/keptWork'

/**
 * The key for the unsaved role of an agent. It contains the story's id, because an agent can play in several stories.
 */
export const keptRoleOf = (storyId = 'new', agentId = '') => `story-role:${storyId}:${agentId}`

/** Moves the unsaved roles of a new story to its id, as soon as it has one. */
export async function takeRolesAlong(storyId: string): Promise<void> {
  for (const { name: agentId, text, forget } of await findLeftWork(keptRoleOf())) {
    await leaveWork(keptRoleOf(storyId, agentId), text)
    await forget()
  }
}
