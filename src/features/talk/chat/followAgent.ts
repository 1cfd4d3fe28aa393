import { type AgentDetail, agentDetails } from '@/shared/agents'
import type { ChatStore } from './chatStore'
import { knownAgents } from './knownAgents'

/** What a chat shows of its agent. The rest, such as its likes, changes all the time and would draw it anew. */
const SHOWN: readonly (keyof AgentDetail)[] = [
  'modelName',
  'avatarUrl',
  'backgroundVideoUrl',
  'introduction',
  'authorHandle',
  'hasBeauty',
  'hasVoice',
  'allowScript',
]

/** An author may change the agent on the way from its chat to its page and back: the chat then shows it as it is. */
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
