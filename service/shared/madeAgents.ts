import type { JsonObject } from '@/core/json'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Agent, AgentKind, Person } from '../world/records'
import { reviewAgent } from './agentReviews'
import { liveRoomOf } from './liveRooms'
import { endRedPacket } from './redPackets'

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

/**
 * Replaces an agent's data by what its author has saved. The avatar was cut from the picture, so it stays as long as
 * the picture does.
 */
export function changeAgent({ now }: Service, agent: Agent, { isPublic, ...saved }: SavedAgent) {
  const isSamePicture = agent.pictureUrl !== '' && saved.pictureUrl.endsWith(agent.pictureUrl)
  Object.assign(agent, saved, { avatarUrl: isSamePicture ? agent.avatarUrl : saved.pictureUrl })
  reviewAgent(agent, isPublic, now())
}

/** Refuses the request if the user isn't the agent's author. */
export function findOwnAgent({ state }: Service, user: Person, id: string): Agent {
  const agent = state.agents.get(id)
  if (agent?.authorId !== user.id) throw refuse(403, '只能管理自己的智能体')
  return agent
}

/** Returns the coins that the author has paid for lucky bags and for a red packet. Nobody else could return them later. */
function returnCoins(service: Service, user: Person, agent: Agent) {
  const room = liveRoomOf(service.state, agent)
  if (room.pool > 0) user.purse.book('copper', room.pool, '福袋池退回')
  room.pool = 0
  endRedPacket(service, agent, 'REFUNDED')
}

/** Deletes an agent. People who have talked with it can still read their chats. */
export function deleteAgent(service: Service, user: Person, id: string) {
  const agent = findOwnAgent(service, user, id)
  returnCoins(service, user, agent)
  const { name, avatarUrl } = agent
  const { chats, phone, agents } = service.state
  const gone = { name, avatarUrl, reason: 'RELEASED' }
  for (const chat of chats) if (chat.agentId === id) chat.gone = gone
  for (const { userId, messages } of phone.forgetAgent(id))
    chats.push({
      userId,
      agentId: id,
      unread: 0,
      messages: messages.map((message) => ({ ...message, from: message.from === userId ? 'user' : 'agent' })),
      gone: { ...gone, isMicroChat: true },
    })
  agents.delete(id)
}

/** Removes the author from an agent. Private agents are deleted, all others stay. */
export function releaseAgent(service: Service, user: Person, id: string) {
  const agent = findOwnAgent(service, user, id)
  if (agent.status === 'PRIVATE') return deleteAgent(service, user, id)
  returnCoins(service, user, agent)
  agent.authorId = ''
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
    pastLines: 0,
    comments: [],
    createdAt: now(),
  }
  reviewAgent(agent, isPublic, now())
  state.agents.set(agent.id, agent)
  return agent
}
