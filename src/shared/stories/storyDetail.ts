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

/** The sender id of the narrator. */
export const NARRATOR_ID = '__STORY_NARRATOR__'

/** The beginning of the ids of characters that were made for one story. */
const OWN_CHARACTER = 'storychar-'

/** An open story, a story with chapters, or a save of a group or game card. */
export type StoryType = 'OPEN' | 'PLOTTED' | 'CARD_GROUP' | 'CARD_GAME'

export function normalizeStoryType(value: unknown): StoryType {
  const type = textOf(value).trim().toUpperCase()
  return type === 'PLOTTED' || type === 'CARD_GROUP' || type === 'CARD_GAME' ? type : 'OPEN'
}

export const storyTypeLabel = (type: StoryType): string => (type === 'PLOTTED' ? '主线故事' : '开放故事')

/** Only the author can see such a story, and may still change it. */
export const isDraftLike = (status: string): boolean => status === 'DRAFT' || status === 'REJECTED'

export interface StoryCharacter {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  /** The character was made for this story and isn't an agent. */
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
    // an agent's introduction can contain HTML
    introduction: isCustom ? introduction : stripHtmlMarkup(introduction),
    isCustom,
  }
}

/** A message at the beginning of a story. */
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

/** A story as players see it. Don't use this in an editor: saving would delete the fields that are missing here. */
export interface StoryDetail {
  readonly id: string
  readonly authorId: string
  readonly authorName: string
  readonly title: string
  readonly coverUrl: string
  readonly backgroundUrl: string
  readonly storyType: StoryType
  /** The titles of the chapters. */
  readonly chapters: readonly string[]
  /** The player's role, unless players write their own. */
  readonly playerRole: string
  readonly backgroundMusicName: string
  readonly introduction: string
  readonly status: string
  readonly version: number
  readonly playCount: number
  /** The user is the author. */
  readonly isOwner: boolean
  readonly playable: boolean
  /** The id of the user's current save of this story. */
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
