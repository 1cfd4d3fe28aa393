import {
  type JsonObject,
  readBool,
  readInt,
  readObjectList,
  readOptionalRawText,
  readRawText,
  textOf,
} from '@/core/json'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'

/** The sender id under which the narrator speaks. */
export const NARRATOR_ID = '__STORY_NARRATOR__'

/** Characters made for one story have ids that begin so. */
const OWN_CHARACTER = 'storychar-'

/** A story with chapters, an open one, or a save of a card. */
export type StoryType = 'OPEN' | 'PLOTTED' | 'CARD_GROUP' | 'CARD_GAME'

export function normalizeStoryType(value: unknown): StoryType {
  const type = textOf(value).trim().toUpperCase()
  return type === 'PLOTTED' || type === 'CARD_GROUP' || type === 'CARD_GAME' ? type : 'OPEN'
}

export const storyTypeLabel = (type: StoryType): string => (type === 'PLOTTED' ? '主线故事' : '开放故事')

/** Only its author sees it, who may still change it. */
export const isDraftLike = (status: string): boolean => status === 'DRAFT' || status === 'REJECTED'

export interface StoryCharacter {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  /** Made for this story, without an agent of its own. */
  readonly isCustom: boolean
}

export const isCustomCharacter = ({ custom_character: isCustom, model_id: id }: JsonObject): boolean =>
  readBool(isCustom, 'trimmed') || textOf(id).startsWith(OWN_CHARACTER)

export function readStoryCharacter(object: JsonObject): StoryCharacter {
  const isCustom = isCustomCharacter(object)
  const introduction = textOf(object.model_introduction)
  return {
    agentId: textOf(object.model_id),
    name: readRawText(object.model_name, '未命名角色'),
    avatarUrl: textOf(object.avatar_url),
    // an agent's may be a page of HTML
    introduction: isCustom ? introduction : stripHtmlMarkup(introduction),
    isCustom,
  }
}

/** One of the lines with which a story begins. */
export interface StoryOpeningMessage {
  readonly id: string
  readonly speakerAgentId: string
  readonly speakerName: string
  readonly speakerAvatarUrl: string
  readonly content: string
}

const readOpeningMessage = (object: JsonObject): StoryOpeningMessage => ({
  id: textOf(object.id),
  speakerAgentId: textOf(object.model_id),
  speakerName: readRawText(object.model_name, '未命名角色'),
  speakerAvatarUrl: textOf(object.avatar_url),
  content: textOf(object.content),
})

/** A story as players read of it. An editor must not begin with this: what it leaves out would be gone when it saves. */
export interface StoryDetail {
  readonly id: string
  readonly authorId: string
  readonly authorName: string
  readonly title: string
  readonly coverUrl: string
  readonly backgroundUrl: string
  readonly storyType: StoryType
  /** Their titles. */
  readonly chapters: readonly string[]
  /** Who the player is, unless they write something else. */
  readonly playerRole: string
  readonly backgroundMusicName: string
  readonly introduction: string
  readonly status: string
  readonly version: number
  readonly playCount: number
  /** The user wrote it. */
  readonly isOwner: boolean
  readonly playable: boolean
  /** The user's current save of it. */
  readonly activeConversationId: string | undefined
  readonly characters: readonly StoryCharacter[]
  readonly openingMessages: readonly StoryOpeningMessage[]
}

export const readStoryDetail = (object: JsonObject): StoryDetail => ({
  id: textOf(object.story_id),
  authorId: textOf(object.author_id),
  authorName: readRawText(object.author_name, '匿名作者'),
  title: readRawText(object.title, '未命名故事'),
  coverUrl: textOf(object.cover_url),
  backgroundUrl: textOf(object.background_url),
  storyType: normalizeStoryType(object.story_type),
  chapters: readObjectList(object.chapters, ({ title }) => textOf(title).trim()).filter(Boolean),
  playerRole: textOf(object.player_role),
  backgroundMusicName: textOf(object.background_music_name),
  introduction: textOf(object.introduction),
  status: readRawText(object.status, 'DRAFT'),
  version: readInt(object.version, 1),
  playCount: readInt(object.play_count),
  isOwner: readBool(object.owner, 'trimmed'),
  playable: readBool(object.playable, 'trimmed'),
  activeConversationId: readOptionalRawText(object.active_conversation_id),
  characters: readObjectList(object.characters, readStoryCharacter),
  openingMessages: readObjectList(object.opening_messages, readOpeningMessage),
})
