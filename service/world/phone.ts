import { chinaDay } from '@/core/chinaTime'
import type { JsonObject } from '@/core/json'
import { refuse } from '../http/answers'
import { ANSWERS } from '../words/answers'
import { chanceOf } from './chance'
import type { Agent } from './records'

export interface PhoneMessage {
  id: string
  /** Id of the person or of the agent who says it. */
  from: string
  text: string
  /**
   * For messages that are cards: `type` as in the messenger ("STORE_GIFT", "TRANSFER"), and the card's content. It may
   * change later, for example when a request for payment becomes "PAID".
   */
  card?: JsonObject & { type: string }
  createdAt: number
}

interface Talk {
  userId: string
  /** Oldest first. */
  messages: PhoneMessage[]
  unread: number
  /** The background of the chat, if the person has chosen one. */
  backgroundUrl?: string
}

export interface Couple {
  since: number
  intimacy: number
  /** The points of intimacy of that day, by their reasons. */
  gains?: { day: number; by: Record<string, number> }
  /** The pictures of the two as a couple. */
  userAvatarUrl?: string
  agentAvatarUrl?: string
  /** The last day on which the question of the day was answered. */
  answeredOn?: number
}

/** An agent in somebody's contacts, with the chat of the two. */
export interface Friend extends Talk {
  agent: Agent
  /** The person's own name for the agent; empty for none. */
  remark: string
  since: number
  /** Only while the two are a couple. */
  couple?: Couple
  /** The person's own picture in this chat. */
  userAvatarUrl?: string
  /** On how many days in a row the person has written, and when the last time. */
  spark: { days: number; lastAt: number }
}

/** One person and several agents. */
export interface Group extends Talk {
  id: string
  name: string
  notice: string
  members: Agent[]
  avatarUrl?: string
  /** The person's name in the group. */
  nickname?: string
  createdAt: number
}

export interface FriendRequest {
  id: string
  userId: string
  agent: Agent
  words: string
  remark: string
  state: 'WAITING' | 'ADDED' | 'REJECTED'
  /** Why the agent said no. */
  refusal?: string
  createdAt: number
}

/** Text messages between a person and an agent, friends or not. */
export interface SmsTalk {
  id: string
  userId: string
  agent: Agent
  /** Oldest first. */
  messages: PhoneMessage[]
}

/** Between a person and an agent, after it has ended. */
export interface PhoneCall {
  id: string
  userId: string
  agent: Agent
  /** The agent has called the person. */
  isIncoming: boolean
  startedAt: number
  /** Undefined if nobody answered. */
  answeredAt?: number
  endedAt: number
}

/** A text that was typed but not sent, shared by all devices of a person. */
export interface PhoneDraft {
  draftType: string
  targetId: string
  content: string
  displayName: unknown
  avatarUrl: unknown
  /** Of several versions, the one with the highest number counts. */
  clientRevision: number
  updatedAt: number
}

/** A group with fewer agents is deleted. */
const LEAST_MEMBERS = 2

/** Mobile numbers in China never begin like this, so these don't belong to anybody. */
const NUMBERS_BEGIN = '129'
export const phoneNumberOf = ({ id, phoneNumber }: Pick<Agent, 'id' | 'phoneNumber'>) =>
  phoneNumber ?? NUMBERS_BEGIN + id.padStart(8, '0')

export interface PhoneOptions {
  agents: ReadonlyMap<string, Agent>
  nextId(): string
  now(): number
}

/**
 * The contacts and chats of the simulated phone, shared by all its apps: a friend added in one app is in all of them,
 * and the shop, the games and the letters write into the same chats. Coins are in the person's purse.
 */
export function openPhone({ agents, nextId, now }: PhoneOptions) {
  const friends: Friend[] = []
  const groups: Group[] = []
  let requests: FriendRequest[] = []
  const calls: PhoneCall[] = []
  const smsTalks: SmsTalk[] = []
  /** What people have said to agents in calls and on dates, which no chat contains. */
  let spoken: (Pick<PhoneMessage, 'from' | 'text' | 'createdAt'> & { agentId: string })[] = []
  const partedPairs = new Set<string>()
  /** By person, kind and chat. */
  const drafts = new Map<string, PhoneDraft>()

  /** Agents that aren't public are only visible to their author. */
  const knows = (userId: string, agent: Agent) => !agent.status || agent.authorId === userId
  const agentFor = (userId: string, id: string): Agent => {
    const agent = agents.get(id)
    if (!agent || !knows(userId, agent)) throw refuse(404, '智能体不存在')
    return agent
  }
  /** Without agents that were deleted meanwhile. */
  const friendsOf = (userId: string) =>
    friends.filter((friend) => friend.userId === userId && agents.has(friend.agent.id))
  const findFriend = (userId: string, agentId: string) => friendsOf(userId).find(({ agent }) => agent.id === agentId)

  const self = {
    friendsOf,
    /** The number of people who have this agent as a friend. */
    countFriendsOf: (agent: Agent) => friends.filter((friend) => friend.agent === agent).length,
    /** Refuses the request when the two aren't friends. */
    friendOf(userId: string, agentId: string): Friend {
      const friend = findFriend(userId, agentId)
      if (!friend) throw refuse(404, '你们还不是好友')
      return friend
    },
    /** A key for data about a friendship. It changes when the two become friends again, so that they start anew. */
    friendshipOf: (userId: string, agentId: string) => String(findFriend(userId, agentId)?.since),
    /** The name of an agent for this person, who may have given it another one. */
    nameFor: (userId: string, agent: Pick<Agent, 'id' | 'name'>) => findFriend(userId, agent.id)?.remark || agent.name,
    draftsOf: (userId: string) => [...drafts].flatMap(([key, draft]) => (key.startsWith(`${userId} `) ? draft : [])),
    keepDraft(userId: string, draft: PhoneDraft) {
      const key = `${userId} ${draft.draftType} ${draft.targetId}`
      if (draft.clientRevision > (drafts.get(key)?.clientRevision ?? 0)) drafts.set(key, draft)
    },
    dropDraft: (userId: string, { draftType, targetId }: Pick<PhoneDraft, 'draftType' | 'targetId'>) =>
      void drafts.delete(`${userId} ${draftType} ${targetId}`),
    groupsOf: (userId: string) => groups.filter((group) => group.userId === userId),
    groupOf(userId: string, groupId: string): Group {
      const group = groups.find(({ id, userId: owner }) => id === groupId && owner === userId)
      if (!group) throw refuse(404, '群聊不存在')
      return group
    },
    /** Whether an agent can still answer: it wasn't deleted or made private. */
    isAvailable: (userId: string, agent: Agent) => agents.has(agent.id) && knows(userId, agent),
    /** The agent with this phone number, friend or not; undefined if there is none. */
    agentWithNumber: (userId: string, number: string) =>
      [...agents.values()].find((agent) => phoneNumberOf(agent) === number && knows(userId, agent)),

    /**
     * Adds a message to a chat:
     *
     *   phone.say(friend, friend.agent.id, '这局算你赢。')
     *   phone.say(friend, user.id, '', { type: 'STORE_PAYMENT_REQUEST', paymentStatus: 'WAITING', … })
     */
    say(talk: Friend | Group, from: string, text: string, card?: PhoneMessage['card']): PhoneMessage {
      const message: PhoneMessage = { id: nextId(), from, text, card, createdAt: now() }
      talk.messages.push(message)
      if (from !== talk.userId) talk.unread += 1
      else if ('spark' in talk) {
        const { days, lastAt } = talk.spark
        const passed = chinaDay(now()) - chinaDay(lastAt)
        talk.spark = { days: passed === 0 ? days : passed === 1 ? days + 1 : 1, lastAt: now() }
      }
      return message
    },

    /** The same for a message from the past. It is inserted at its time and counts as read. */
    saidBefore(talk: Talk, message: Omit<PhoneMessage, 'id'>) {
      talk.messages.push({ id: nextId(), ...message })
      talk.messages.sort((one, other) => one.createdAt - other.createdAt)
    },

    /** The same for an answer that the person is waiting for: it counts as read at once. */
    answer(friend: Friend, text: string, card?: PhoneMessage['card']): PhoneMessage {
      const { unread } = friend
      const message = this.say(friend, friend.agent.id, text, card)
      friend.unread = unread
      return message
    },

    /** Makes an agent a friend without a request. Existing friends stay as they are. */
    befriend(userId: string, agentId: string, remark = '', hello?: string): Friend {
      const known = findFriend(userId, agentId)
      if (known) return known
      const agent = agentFor(userId, agentId)
      const spark = { days: 0, lastAt: 0 }
      const friend: Friend = { userId, agent, remark, since: now(), spark, messages: [], unread: 0 }
      friends.push(friend)
      self.say(friend, agentId, hello ?? chanceOf(agentId).pick(ANSWERS.befriended))
      return friend
    },
    /** Ends a couple. The two stay friends. */
    part(friend: Friend) {
      friend.couple = undefined
      partedPairs.add(`${friend.userId} ${friend.agent.id}`)
    },
    /** Whether the two were a couple and aren't any more. */
    hasParted: (userId: string, agentId: string) =>
      partedPairs.has(`${userId} ${agentId}`) && !findFriend(userId, agentId)?.couple,
    /** Removes a friend with their chat and calls, and from all groups of this person. */
    removeFriend(userId: string, agentId: string) {
      const friend = self.friendOf(userId, agentId)
      if (friend.couple) self.part(friend)
      friends.splice(friends.indexOf(friend), 1)
      spoken = spoken.filter((line) => line.from !== userId || line.agentId !== agentId)
      // an accepted request would still say that the two are friends
      requests = requests.filter((one) => one.userId !== userId || one.agent.id !== agentId)
      const shared = self.groupsOf(userId).filter(({ members }) => members.some(({ id }) => id === agentId))
      for (const group of shared) {
        group.members = group.members.filter(({ id }) => id !== agentId)
        if (group.members.length < LEAST_MEMBERS) groups.splice(groups.indexOf(group), 1)
      }
    },

    /**
     * Removes an agent that is about to be deleted from everybody's friends. Returns these friendships with their
     * chats.
     */
    forgetAgent(agentId: string): Friend[] {
      const former = friends.filter(({ agent }) => agent.id === agentId)
      for (const { userId } of former) self.removeFriend(userId, agentId)
      return former
    },

    noteSpoken: (userId: string, agentId: string, text: string) =>
      void spoken.push({ from: userId, agentId, text, createdAt: now() }),
    spokenTo: (userId: string, agentId: string) =>
      spoken.filter((line) => line.from === userId && line.agentId === agentId),

    smsOf: (userId: string) => smsTalks.filter((talk) => talk.userId === userId && agents.has(talk.agent.id)),
    smsWith(userId: string, agent: Agent): SmsTalk {
      const known = self.smsOf(userId).find((talk) => talk.agent === agent)
      if (known) return known
      const talk: SmsTalk = { id: nextId(), userId, agent, messages: [] }
      smsTalks.push(talk)
      return talk
    },

    /** The newest first. */
    callsOf: (userId: string) =>
      calls
        .filter((call) => call.userId === userId && agents.has(call.agent.id))
        .sort((one, other) => other.startedAt - one.startedAt),
    noteCall: (call: Omit<PhoneCall, 'id'>) => void calls.push({ ...call, id: nextId() }),

    requestsOf: (userId: string) => requests.filter((request) => request.userId === userId),
    /** Sends a friend request. It stays open until the agent answers. */
    askToBeFriends(userId: string, agentId: string, words: string, remark = ''): FriendRequest {
      const agent = agentFor(userId, agentId)
      const id = nextId()
      const request: FriendRequest = { id, userId, agent, words, remark, state: 'WAITING', createdAt: now() }
      requests.push(request)
      return request
    },
    /** Accepts a friend request, or refuses it if there is a reason. */
    answerRequest(request: FriendRequest, refusal?: string) {
      if (!refusal) self.befriend(request.userId, request.agent.id, request.remark)
      request.state = refusal ? 'REJECTED' : 'ADDED'
      request.refusal = refusal
    },

    makeGroup(userId: string, name: string, agentIds: string[]): Group {
      const members = agentIds.map((agentId) => self.friendOf(userId, agentId).agent)
      const group: Group = {
        id: nextId(),
        userId,
        name,
        notice: '',
        members,
        createdAt: now(),
        messages: [],
        unread: 0,
      }
      groups.push(group)
      return group
    },
    removeGroup(userId: string, groupId: string) {
      groups.splice(groups.indexOf(self.groupOf(userId, groupId)), 1)
    },
  }
  return self
}

export type Phone = ReturnType<typeof openPhone>
