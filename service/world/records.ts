import type { JsonObject } from '@/core/json'
import type { Portrait } from './pictures/draw'
import type { Plot } from './plots'
import type { Purse } from './purse'

/** What the sample world holds. Features turn these into the answers that the API gives. */
export interface Person {
  id: string
  /** The short number that people see and search for. */
  displayId: string
  name: string
  avatarUrl: string
  /** The id of the frame around the picture. */
  frame?: string
  introduction: string
  /** The picture over the own page. */
  backgroundUrl?: string
  /** A film that plays over that picture. */
  backgroundVideoUrl?: string
  /** The code of the title that the person wears. */
  title?: string
  gender: '男' | '女' | '保密'
  phone?: string
  /** What the person types to sign in by password: digits and letters. */
  account: string
  password?: string
  /** When the account will be gone, after the person asked for its deletion. */
  leavesAt?: number
  isBanned?: boolean
  /** Energy, coins and voice time. */
  purse: Purse
  /** Until then chats cost nothing. */
  chatPassUntil?: number
  /** Ids of the people that this person follows, and since when. */
  follows: Map<string, number>
  /** Whom this person has blocked, and when. An id that nobody has any more belongs to a deleted account. */
  blocked: Map<string, number>
  /** Of whose new agents this person wants to hear, and since when. */
  subscriptions?: Map<string, number>
  createdAt: number
  /** On the boards of agents nobody reads their name. */
  hidesRank?: boolean
  /** Who the person is to the agents. */
  personas: Persona[]
  /** Since when it is the one that they chose. */
  personaSince?: number
}

/** As the service writes it. */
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
  /** Its scripts were reviewed. */
  allowsScripts?: boolean
  /** How its texts are changed for showing, or for the model. */
  displayRules?: JsonObject[]
  /** What its author last saved in the app's form, or in the editor of its card; the samples have none. */
  form?: JsonObject
  /** The buttons in its chat, where its author has saved any. */
  commands?: JsonObject[]
  /** What its author says to those who come; an agent that was made here has it in its form. */
  motto?: string
  /** The first message of a chat. */
  greeting: string
  gender: '男' | '女' | '其他'
  tags: string[]
  category: string
  avatarUrl: string
  /** The tall picture behind the chat and on the home cards. */
  pictureUrl: string
  /** A short film behind the chat, for a few. */
  videoUrl?: string
  /** How the sample pictures are drawn; agents made in the app have none. */
  portrait?: Portrait
  /** Six hexadecimal digits with "#". */
  color: string
  /** Where the phone inside the app reaches it, if its author chose one. */
  phoneNumber?: string
  /** None: everybody sees it. */
  status?: AgentStatus
  /** What became of the safety check: 0 it runs, 1 passed, 2 rejected, 3 a person looks at it. */
  safetyState?: 0 | 1 | 2 | 3
  /** When the latest check of it ends. */
  checkedAt?: number
  /** Why reviews turned it down, and what its author said to that; the latest stands last. */
  reviewNotes?: { type: 'reject' | 'appeal'; content: string; at: number }[]
  /** When its author pinned it to the top of their page. */
  pinnedAt?: number
  /** People of this world who like it; `likes` counts everybody. */
  likedBy: Likes
  likes: number
  /** How many people have talked with it, and how much they have said to it. */
  connections: number
  lines: number
  /** Those of them that were said before this world began. */
  pastLines: number
  createdAt: number
  comments: Comment[]
  /** Its author has closed the comments. */
  commentsClosed?: boolean
  /** Only those who follow its author and are followed back may comment. */
  commentsForFriends?: boolean
  /** The latest one in its comments. */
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
  /** How often one must have spoken with the agent. */
  minChats: number
  status: 'ACTIVE' | 'FINISHED' | 'EXPIRED' | 'REFUNDED'
  grabs: { userId: string; amount: number; at: number }[]
  createdAt: number
}

/** A new agent that was left half-way. */
export interface AgentDraft {
  id: string
  userId: string
  updatedAt: number
  form: JsonObject
}

/** Who likes it, and since when. */
export type Likes = Map<string, number>

export interface Comment {
  id: string
  authorId: string
  text: string
  pictureUrl?: string
  createdAt: number
  likedBy: Likes
  replies: Comment[]
  /** Whose answer this one answers, beside the comment above it. */
  answersUserId?: string
  isPinned?: boolean
  /** Until somebody has looked at it, only its writer sees it. */
  isPending?: boolean
  /** Messages of a chat that it shows, as the app wrote them. */
  sharedMessages?: unknown[]
  shareBackgroundUrl?: string
}

export interface Post {
  id: string
  authorId: string
  text: string
  pictureUrl?: string
  agentId?: string
  /** `votes`: person → option; `counts` holds everybody's, theirs included. */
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
  /** What the agent thought before it answered. */
  reasoning?: string
  /** Still shown, but the agent no longer knows it. */
  isReset?: boolean
  /** Where its speech lies, once it was made. */
  voiceUrl?: string
}

/** One person's chat with one agent. */
/** One of several conversations with the same agent. */
export interface ChatArchive {
  id: string
  name: string
  createdAt: string
  /** Of the one that is open, the same as its chat's. */
  messages: ChatMessage[]
  persona: { persona_custom: boolean; persona_name: string; persona_sex: string; persona_prompt: string }
}

export interface Chat {
  userId: string
  agentId: string
  messages: ChatMessage[]
  /** Newest first; none until a second conversation was begun. */
  archives?: ChatArchive[]
  unread: number
  /** The agent is no longer there: what was said can only be read. */
  gone?: { name: string; avatarUrl: string; reason: string; isMicroChat?: boolean }
}

export interface Story {
  id: string
  authorId: string
  title: string
  introduction: string
  coverUrl: string
  /** The agents that play in it. */
  agentIds: string[]
  status: 'DRAFT' | 'PENDING_REVIEW' | 'PUBLISHED' | 'REJECTED'
  plays: number
  comments: Comment[]
  updatedAt: number
  /** What stands there was published before. */
  isReviewed?: boolean
  /** Why it was rejected. */
  reviewReason?: string
  /** When its review ended, until its author has been told. */
  reviewedAt?: number
  /** What its author has saved; sample stories have none until then, but a plot. */
  form?: JsonObject
  plot?: Plot
  /** What those have come to who played before its author wrote another story in its place. */
  formerEndings?: readonly string[]
  /** How often it was saved. */
  version?: number
  /** Which one players get: a change begins the next once they have had one. */
  edition?: number
}
