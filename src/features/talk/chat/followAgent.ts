import { type AgentDetail, agentDetails } from '@/shared/agents'
import type { ChatStore } from './chatStore'
import { knownAgents } from './knownAgents'

/** The fields that a chat shows. Others, such as the number of likes, change often and needn't redraw it. */
const SHOWN: readonly (keyof AgentDetail)[] = [
  'agentName',
  'avatarUrl',
  'backgroundVideoUrl',
  'introduction',
  'authorHandle',
  'hasBeauty',
  'hasVoice',
  'allowScript',
]

/** Updates the chat if the agent was changed on another page, for example by its author. */
export function followAgent({ agent, agentId, page, state }: ChatStore) {
  const { state: detail } = agentDetails.hold(page, agentId)
  const follow = () => {
    const { value } = detail.get()
    const shown = agent.get()
    if (!value || state.get().status !== 'success' || SHOWN.every((field) => value[field] === shown[field])) return
    knownAgents.remember(agentId, value)
    agent.set(value)
  }
  page.onClose(detail.watch(follow))
}
