import { type JsonObject, readText } from '@/core/json'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Agent, AgentKind, Person } from '../world/records'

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

/** Nobody may ask for a way around the app. */
const FORBIDDEN = /加微信|加QQ/i

/** Which part of an agent asks for that, with the words around it. */
export function findForbidden(agent: Agent): { section: string; quote: string } {
  const parts = {
    NAME: agent.name,
    INTRO: agent.introduction,
    GREETING: agent.greeting,
    SETTING: settingOf(agent),
    PROFILE: readText(agent.form?.model_motto),
  }
  for (const [section, text] of Object.entries(parts)) {
    const place = text.search(FORBIDDEN)
    if (place >= 0) return { section, quote: text.slice(Math.max(place - 12, 0), place + 12) }
  }
  return { section: 'PROFILE', quote: '' }
}

/** How long the check of a new text takes. */
const CHECK_TAKES = 5000
const checks = new WeakMap<Agent, NodeJS.Timeout>()

/** The check of a public agent begins anew with every change; a private one needs none. */
function review(agent: Agent, { isPublic, form }: SavedAgent) {
  agent.status = isPublic ? 'REVIEWING' : 'PRIVATE'
  agent.safetyState = !isPublic ? 1 : FORBIDDEN.test(JSON.stringify(form)) ? 2 : 0
  clearTimeout(checks.get(agent))
  if (agent.safetyState !== 0) return
  const pass = () => {
    agent.safetyState = 1
    if (agent.status === 'REVIEWING') agent.status = undefined
  }
  checks.set(agent, setTimeout(pass, CHECK_TAKES).unref())
}

/** Writes what an author has saved over an agent. */
export function changeAgent(agent: Agent, saved: SavedAgent) {
  const { isPublic, ...fields } = saved
  Object.assign(agent, fields, { avatarUrl: saved.pictureUrl })
  review(agent, saved)
}

/** Refuses who hasn't made it. */
export function findOwnAgent({ state }: Service, user: Person, id: string): Agent {
  const agent = state.agents.get(id)
  if (agent?.authorId !== user.id) throw refuse(403, '只能管理自己的智能体')
  return agent
}

/** Whoever has talked with it can still read that. */
export function deleteAgent(service: Service, user: Person, id: string) {
  const { name, avatarUrl } = findOwnAgent(service, user, id)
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
    pastLines: 0,
    comments: [],
    createdAt: now(),
  }
  review(agent, saved)
  state.agents.set(agent.id, agent)
  return agent
}

/** Who the agent is, as its author told the model. */
export const settingOf = ({ name, introduction, form }: Agent): string =>
  readText(form?.promote) || `你是${name}。${introduction}`
