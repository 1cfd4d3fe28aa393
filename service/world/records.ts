import type { JsonObject } from '@/core/json'
import type { Portrait } from './pictures/draw'
import type { Plot } from './plots'
import type { Purse } from './purse'

/** The records of the stand-in. Features make the answers of the API from these. */
export interface Person {
  id: string
  /** The short number that people see and search for. */
  displayId: string
  name: string
  avatarUrl: string
  /** The id of the frame around the picture. */
  frame?: string
  introduction: string
  /** The picture at the top of the person's page. */
  backgroundUrl?: string
  /** A film that plays over that picture. */
  backgroundVideoUrl?: string
  /** The code of the title that the person wears. */
  title?: string
  gender: '男' | '女' | '保密'
  phone?: string
  /** The account name for signing in with a password: digits and letters. */
  account: string
  password?: string
  /** When the account will be gone, after the person asked for its deletion. */
  leavesAt?: number
  isBanned?: boolean
  /** Energy, coins and voice time. */
  purse: Purse
  /** Until then chats cost nothing. */
  chatPassUntil?: number
  /** Ids of the people that this person follows, with the time. */
  follows: Map<string, number>
  /** The ids of blocked people, with the time. Ids of deleted accounts stay here. */
  blocked: Map<string, number>
  /** The authors whose new agents are announced to this person, and since when. */
  subscriptions?: Map<string, number>
  createdAt: number
  /** The person's name is hidden on the boards of agents. */
  hidesRank?: boolean
  /** Who should be called when the person can't go on. */
  emergencyContact?: { name: string; phone: string; relation: string }
  /** The person's personas for talking with agents. */
  personas: Persona[]
  /** Since when the current persona is active. */
  personaSince?: number
}

/** In the format of the API. */
export interface Persona {
  id: string
  title: string
  persona_name: string
  persona_sex: string
  persona_prompt: string
  poke_text: string
  is_active: boolean
}

export type AgentKind = 'STANDARD' | 'GROUP' | 'GAME' | 'LIVE'

/** Why only its author sees an agent. */
export type AgentStatus = 'REVIEWING' | 'REJECTED' | 'PRIVATE'

export interface Agent {
  id: string
  name: string
  kind: AgentKind
  authorId: string
  introduction: string
  /** The introduction is a page of HTML. */
  hasBeauty?: boolean
  /** Its scripts were reviewed and may run. */
  allowsScripts?: boolean
  /** Rules that change its texts for display or for the language model. */
  displayRules?: JsonObject[]
  /** What its author last saved in the app's form or card editor. Sample agents have none. */
  form?: JsonObject
  /** The buttons in its chat, where its author has saved any. */
  commands?: JsonObject[]
  /** A short text by its author for visitors. Agents made in the app have it in their form. */
  motto?: string
  /** The first message of a chat. */
  greeting: string
  gender: '男' | '女' | '其他'
  tags: string[]
  category: string
  avatarUrl: string
  /** The tall picture behind the chat and on the home cards. */
  pictureUrl: string
  /** A short film behind the chat. Only a few agents have one. */
  videoUrl?: string
  /** How the sample pictures are drawn; agents made in the app have none. */
  portrait?: Portrait
  /** Six hexadecimal digits with "#". */
  color: string
  /** Its number in the simulated phone, if its author chose one. */
  phoneNumber?: string
  /** Undefined for public agents. */
  status?: AgentStatus
  /** The state of the safety check: 0 running, 1 passed, 2 rejected, 3 checked by a person. */
  safetyState?: 0 | 1 | 2 | 3
  /** When the latest safety check ends. */
  checkedAt?: number
  /** Reasons of rejections and the author's appeals, the latest at the end. */
  reviewNotes?: { type: 'reject' | 'appeal'; content: string; at: number }[]
  /** When its author pinned it to the top of their page. */
  pinnedAt?: number
  /** Until when a heat card brings it to more people. */
  heatedUntil?: number
  /** The sample people who like it. `likes` also counts all others. */
  likedBy: Likes
  likes: number
  /** The number of people who have talked with it, and the number of their messages. */
  connections: number
  lines: number
  /** The number of messages from before the stand-in was started. */
  pastLines: number
  createdAt: number
  comments: Comment[]
  /** Its author has closed the comments. */
  commentsClosed?: boolean
  /** Only those who follow its author and are followed back may comment. */
  commentsForFriends?: boolean
  /** The latest red packet in its comments. */
  redPacket?: RedPacket
}

/** Copper coins that an author hands out to those who read the comments. */
export interface RedPacket {
  id: string
  amount: number
  /** How many shares. */
  count: number
  mode: 'RANDOM' | 'EQUAL'
  blessing: string
  /** The number of messages to the agent that are needed to take part. */
  minChats: number
  status: 'ACTIVE' | 'FINISHED' | 'EXPIRED' | 'REFUNDED'
  grabs: { userId: string; amount: number; at: number }[]
  createdAt: number
}

/** A new agent that wasn't finished. */
export interface AgentDraft {
  id: string
  userId: string
  updatedAt: number
  form: JsonObject
}

/** The ids of the people who like something, with the time. */
export type Likes = Map<string, number>

export interface Comment {
  id: string
  authorId: string
  text: string
  pictureUrl?: string
  createdAt: number
  likedBy: Likes
  replies: Comment[]
  /** The writer of the reply that this reply answers, if it isn't the comment itself. */
  answersUserId?: string
  isPinned?: boolean
  /** Only its writer sees it until it has been reviewed. */
  isPending?: boolean
  /** Messages of a chat that are shown in it, in the app's format. */
  sharedMessages?: unknown[]
  shareBackgroundUrl?: string
}

export interface Post {
  id: string
  authorId: string
  text: string
  pictureUrl?: string
  agentId?: string
  /** `votes` has the option of each person. `counts` includes these and invented votes. */
  poll?: { question: string; options: string[]; counts: number[]; votes: Map<string, number>; hasEnded?: boolean }
  likedBy: Likes
  likes: number
  comments: Comment[]
  createdAt: number
  /** Only its author sees it. */
  isPrivate?: boolean
  isOfficial?: boolean
  isPinned?: boolean
}

export interface ChatMessage {
  id: string
  from: 'user' | 'agent'
  text: string
  createdAt: number
  /** The agent's reasoning before the answer. */
  reasoning?: string
  /** It is still shown, but the agent has forgotten it. */
  isReset?: boolean
  /** The address of its speech, once that was generated. */
  voiceUrl?: string
}

/** One of several conversations of a person with the same agent. */
export interface ChatArchive {
  id: string
  name: string
  createdAt: string
  /** For the current conversation, the same list as in its chat. */
  messages: ChatMessage[]
  persona: { persona_custom: boolean; persona_name: string; persona_sex: string; persona_prompt: string }
  /** When the user has changed the persona. */
  personaSince?: number
}

/** One person's chat with one agent. */
export interface Chat {
  userId: string
  agentId: string
  messages: ChatMessage[]
  /** Newest first; undefined until there is a second conversation. */
  archives?: ChatArchive[]
  unread: number
  /** Set when the agent was taken down: then the chat can only be read. */
  gone?: { name: string; avatarUrl: string; reason: string; isMicroChat?: boolean }
}

export interface Story {
  id: string
  authorId: string
  title: string
  introduction: string
  coverUrl: string
  /** The agents that are its characters. */
  agentIds: string[]
  status: 'DRAFT' | 'PENDING_REVIEW' | 'PUBLISHED' | 'REJECTED'
  plays: number
  comments: Comment[]
  updatedAt: number
  /** The current version was already published. */
  isReviewed?: boolean
  /** Why it was rejected. */
  reviewReason?: string
  /** When its review ended. Removed when the author has been informed. */
  reviewedAt?: number
  /** What its author has saved. Sample stories have a plot instead. */
  form?: JsonObject
  plot?: Plot
  /** Endings that players reached before the author replaced the story by another one. */
  formerEndings?: readonly string[]
  /** How often it was saved. */
  version?: number
  /** The edition that players get. A change starts a new one if the current edition has been played. */
  edition?: number
}
