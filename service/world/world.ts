import type { Agent, Chat, Person, Post } from './records'

export interface World {
  people: Map<string, Person>
  agents: Map<string, Agent>
  posts: Map<string, Post>
  chats: Chat[]
  /** Uploaded files, by the path under which they are served. */
  uploads: Map<string, Blob>
  /** A new id, greater than all before. */
  nextId(): string
  /** The chat of the two, begun with the agent's greeting when there is none yet. */
  chatOf(userId: string, agentId: string): Chat
}

const byId = <T extends { id: string }>(items: T[]) => new Map(items.map((item) => [item.id, item]))

/** A fresh copy for each service, so that one test never meets the traces of another. */
export function makeWorld(now: number): World {
  let lastId = 900_000
  const nextId = () => String(++lastId)
  const people: Person[] = [
    {
      id: '20001',
      displayId: '66210',
      name: '晚风',
      avatarUrl: '/media/people/20001.jpg',
      introduction: '在海边写故事的人',
      gender: '女',
      phone: '13800000001',
      energy: 1280,
      follows: new Set(['20002']),
      createdAt: now - 200 * 86_400_000,
    },
    {
      id: '20002',
      displayId: '66211',
      name: '青梧',
      avatarUrl: '/media/people/20002.jpg',
      introduction: '夜里画画，白天睡觉',
      gender: '保密',
      energy: 300,
      follows: new Set(),
      createdAt: now - 400 * 86_400_000,
    },
  ]
  const agents: Agent[] = [
    {
      id: '10001',
      name: '沈砚',
      kind: 'STANDARD',
      authorId: '20002',
      introduction: '旧书店的守夜人，记得每一位深夜来客。',
      greeting: '门没锁，进来吧。外面雨大，先喝口热茶。',
      gender: '男',
      tags: ['温柔', '治愈', '都市'],
      category: '陪伴',
      avatarUrl: '/media/agents/10001-face.jpg',
      pictureUrl: '/media/agents/10001.jpg',
      colour: '#1C2733',
      likedBy: new Set(),
      likes: 8421,
      chats: 120334,
      comments: 231,
      createdAt: now - 90 * 86_400_000,
    },
  ]
  const world: World = {
    people: byId(people),
    agents: byId(agents),
    posts: new Map(),
    chats: [],
    uploads: new Map(),
    nextId,
    chatOf(userId, agentId) {
      const known = world.chats.find((chat) => chat.userId === userId && chat.agentId === agentId)
      if (known) return known
      const text = world.agents.get(agentId)?.greeting ?? '你好。'
      const chat: Chat = {
        userId,
        agentId,
        unread: 0,
        messages: [{ id: nextId(), from: 'agent', text, createdAt: now }],
      }
      world.chats.push(chat)
      return chat
    },
  }
  return world
}
