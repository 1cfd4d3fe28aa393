import type { JsonObject } from '@/core/json'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Agent, AgentKind, Person } from '../world/records'
import { reviewAgent } from './agentReviews'

export interface SavedAgent {
  name: string
  introduction: string
  greeting: string
  gender: Agent['gender']
  category: string
  tags: string[]
  pictureUrl: string
  videoUrl?: string
  hasBeauty?: boolean
  allowsScripts?: boolean
  isPublic: boolean
  form: JsonObject
}

/** Writes what an author has saved over an agent. */
export function changeAgent({ now }: Service, agent: Agent, { isPublic, ...saved }: SavedAgent) {
  Object.assign(agent, saved, { avatarUrl: saved.pictureUrl })
  reviewAgent(agent, isPublic, now())
}

/** Refuses who hasn't made it. */
export function findOwnAgent({ state }: Service, user: Person, id: string): Agent {
  const agent = state.agents.get(id)
  if (agent?.authorId !== user.id) throw refuse(403, '只能管理自己的智能体')
  return agent
}

export function deleteAgent(service: Service, user: Person, id: string) {
  findOwnAgent(service, user, id)
  service.state.phone.forgetAgent(id)
  service.state.agents.delete(id)
}

/** All but private ones live on without an author, also while they are checked. */
export function releaseAgent(service: Service, user: Person, id: string) {
  const agent = findOwnAgent(service, user, id)
  if (agent.status === 'PRIVATE') deleteAgent(service, user, id)
  else agent.authorId = ''
}

export function makeAgent({ state, now }: Service, author: Person, kind: AgentKind, saved: SavedAgent): Agent {
  const { isPublic, ...fields } = saved
  const agent: Agent = {
    ...fields,
    id: state.nextId(),
    kind,
    authorId: author.id,
    avatarUrl: saved.pictureUrl,
    color: '#2A1F52',
    likedBy: new Map(),
    likes: 0,
    connections: 0,
    lines: 0,
    createdAt: now(),
  }
  reviewAgent(agent, isPublic, now())
  state.agents.set(agent.id, agent)
  return agent
}
