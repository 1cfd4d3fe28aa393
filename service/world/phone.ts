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
   * What it is instead of a text: `type` as the messenger names it ("STORE_GIFT", "TRANSFER"), and what the card shows.
   * Whoever said it may change this later, as when a request to pay becomes "PAID".
   */
  card?: JsonObject & { type: string }
  createdAt: number
}

interface Talk {
  userId: string
  /** Oldest first. */
  messages: PhoneMessage[]
  unread: number
  /** The picture behind the chat, where the person has chosen one. */
  backgroundUrl?: string
}

export interface Couple {
  since: number
  intimacy: number
  /** By what the two have come closer on that day. */
  gains?: { day: number; by: Record<string, number> }
  /** What the two wear as a couple. */
  userAvatarUrl?: string
  agentAvatarUrl?: string
  /** The day whose question was answered last. */
  answeredOn?: number
}

/** An agent in somebody's contacts, with the chat of the two. */
export interface Friend extends Talk {
  agent: Agent
  /** What the person calls the agent; empty: by its name. */
  remark: string
  since: number
  /** Only while they are one. */
  couple?: Couple
  /** What the person wears in this chat alone. */
  userAvatarUrl?: string
  /** On how many days in a row the person wrote, and when last. */
  spark: { days: number; lastAt: number }
}

/** One person and several agents. */
export interface Group extends Talk {
  id: string
  name: string
  notice: string
  members: Agent[]
  avatarUrl?: string
  /** What the person is called in it. */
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
  /** The agent has called. */
  isIncoming: boolean
  startedAt: number
  /** Never answered without it. */
  answeredAt?: number
  endedAt: number
}

/** What somebody has typed in a chat and not sent, on all their devices. */
export interface PhoneDraft {
  draftType: string
  targetId: string
  content: string
  displayName: unknown
  avatarUrl: unknown
  /** The highest one wins. */
  clientRevision: number
  updatedAt: number
}

/** With fewer agents it is no group any more. */
const LEAST_MEMBERS = 2

/** In China no mobile number begins like this, so none of them belongs to anybody. */
const NUMBERS_BEGIN = '129'
export const phoneNumberOf = ({ id, phoneNumber }: Pick<Agent, 'id' | 'phoneNumber'>) =>
  phoneNumber ?? NUMBERS_BEGIN + id.padStart(8, '0')

export interface PhoneOptions {
  agents: ReadonlyMap<string, Agent>
  nextId(): string
  now(): number
}

/**
 * Contacts and chats of the phone inside the app. All its apps share them: a friend added in one shows in all, and who
 * pays in the shop, wins a game or gets a letter says so in the chat. Coins lie in the person's purse.
 */
export function openPhone({ agents, nextId, now }: PhoneOptions) {
  const friends: Friend[] = []
  const groups: Group[] = []
  let requests: FriendRequest[] = []
  const calls: PhoneCall[] = []
  const smsTalks: SmsTalk[] = []
  /** What people have said to agents where no chat keeps it: in calls and on dates. */
  let spoken: (Pick<PhoneMessage, 'from' | 'text' | 'createdAt'> & { agentId: string })[] = []
  const partedPairs = new Set<string>()
  /** By person, kind and chat. */
  const drafts = new Map<string, PhoneDraft>()

  /** Some agents only their author knows. */
  const knows = (userId: string, agent: Agent) => !agent.status || agent.authorId === userId
  const agentFor = (userId: string, id: string): Agent => {
    const agent = agents.get(id)
    if (!agent || !knows(userId, agent)) throw refuse(404, '智能体不存在')
    return agent
  }
  /** Agents that were deleted since are no friends any more. */
  const friendsOf = (userId: string) =>
    friends.filter((friend) => friend.userId === userId && agents.has(friend.agent.id))
  const findFriend = (userId: string, agentId: string) => friendsOf(userId).find(({ agent }) => agent.id === agentId)

  const self = {
    friendsOf,
    /** How many people have it as a friend. */
    countFriendsOf: (agent: Agent) => friends.filter((friend) => friend.agent === agent).length,
    /** Refuses the request when the two are no friends. */
    friendOf(userId: string, agentId: string): Friend {
      const friend = findFriend(userId, agentId)
      if (!friend) throw refuse(404, '你们还不是好友')
      return friend
    },
    /** What was kept or set for a friend goes under this as well: whoever becomes one again begins anew. */
    friendshipOf: (userId: string, agentId: string) => String(findFriend(userId, agentId)?.since),
    /** As the person calls the agent: a friend may have a name of their own for it. */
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
    /** An agent that was deleted or made private since answers no more. */
    isAvailable: (userId: string, agent: Agent) => agents.has(agent.id) && knows(userId, agent),
    /** Whom the person reaches there, friend or not; none: nobody has this number. */
    agentWithNumber: (userId: string, number: string) =>
      [...agents.values()].find((agent) => phoneNumberOf(agent) === number && knows(userId, agent)),

    /**
     * Somebody says this in that chat:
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

    /** The same, long ago: it stands where it was said, and has been read. */
    saidBefore(talk: Talk, message: Omit<PhoneMessage, 'id'>) {
      talk.messages.push({ id: nextId(), ...message })
      talk.messages.sort((one, other) => one.createdAt - other.createdAt)
    },

    /** The same, where the person has asked and waits for it: it is read as it comes. */
    answer(friend: Friend, text: string, card?: PhoneMessage['card']): PhoneMessage {
      const { unread } = friend
      const message = this.say(friend, friend.agent.id, text, card)
      friend.unread = unread
      return message
    },

    /** Without being asked, as somebody's own agents are; those who are friends stay as they are. */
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
    /** They are a couple no more. */
    part(friend: Friend) {
      friend.couple = undefined
      partedPairs.add(`${friend.userId} ${friend.agent.id}`)
    },
    /** They were a couple once, and aren't now. */
    hasParted: (userId: string, agentId: string) =>
      partedPairs.has(`${userId} ${agentId}`) && !findFriend(userId, agentId)?.couple,
    /** Their chat goes too, with what was spoken, and the agent leaves the person's groups. */
    removeFriend(userId: string, agentId: string) {
      const friend = self.friendOf(userId, agentId)
      if (friend.couple) self.part(friend)
      friends.splice(friends.indexOf(friend), 1)
      spoken = spoken.filter((line) => line.from !== userId || line.agentId !== agentId)
      // it would go on saying that the two are friends
      requests = requests.filter((one) => one.userId !== userId || one.agent.id !== agentId)
      const shared = self.groupsOf(userId).filter(({ members }) => members.some(({ id }) => id === agentId))
      for (const group of shared) {
        group.members = group.members.filter(({ id }) => id !== agentId)
        if (group.members.length < LEAST_MEMBERS) groups.splice(groups.indexOf(group), 1)
      }
    },

    /** It is about to be deleted: nobody has it as a friend any more. Answers who had, with what they have said. */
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
    /** The request waits until the agent answers it. */
    askToBeFriends(userId: string, agentId: string, words: string, remark = ''): FriendRequest {
      const agent = agentFor(userId, agentId)
      const id = nextId()
      const request: FriendRequest = { id, userId, agent, words, remark, state: 'WAITING', createdAt: now() }
      requests.push(request)
      return request
    },
    /** With a reason it is a no. */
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
