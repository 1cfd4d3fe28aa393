/*
 * Turns the service's answers about story saves into typed, read-only records. There are three
 * views: the full save with its characters, messages and state, the entry in the list of one
 * story's saves, and the entry among the recently played stories. The readers take the fields one
 * by one and replace missing values by defaults or undefined, so the rest of the app needn't check
 * raw JSON. Small helpers keep the rules for optional values and the save count the same in all
 * views.
 */
import {
  asJsonObject,
  isAbsent,
  type JsonObject,
  readBool,
  readInt,
  readObjectList,
  readRawText,
  readTime,
  textOf,
} from '@/core/json'
import { readSavePersona, type SavePersona } from '@/features/talk/personas'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { normalizeStoryType, readStoryCharacter, type StoryCharacter, type StoryType } from '@/shared/stories'
import { readStoryMessage, type StoryMessage } from './storyMessage'
import { readStoryState, type StoryState } from './storyState'

/** One playthrough of a story or card, with its latest lines. */
export interface StorySave {
  readonly conversationId: string
  readonly storyId: string
  readonly title: string
  readonly coverUrl: string
  readonly backgroundUrl: string
  readonly backgroundMusicId: string
  readonly backgroundMusicName: string
  readonly backgroundMusicUrl: string
  readonly introduction: string
  readonly storyVersion: number
  /**
   * Undefined if the answer doesn't contain it, whereas storyVersion falls back to 1.
   */
  readonly currentStoryVersion: number | undefined
  /** The author has changed the story since this save was created. */
  readonly storyUpdated: boolean
  readonly maxResponders: number
  /** The model that the save prefers. */
  readonly defaultModelType: number
  readonly turnNo: number
  /**
   * "ACTIVE" if the answer has no status.
   */
  readonly status: string
  readonly characters: readonly StoryCharacter[]
  /** Oldest first. */
  readonly messages: readonly StoryMessage[]
  readonly saveName: string
  readonly playerName: string
  readonly playerRole: string
  readonly storyType: StoryType
  /**
   * Read from the same object as the save, because the progress fields lie beside the save's own
   * ones and not in a nested object.
   */
  readonly state: StoryState
  /**
   * Undefined if the name is missing or blank, so a plain truth test is enough.
   */
  readonly branchOfName: string | undefined
  readonly branchMessageCount: number | undefined
  /** How many saves of this story the user has. */
  readonly saveCount: number
  /** The card that is being played. Undefined for stories. */
  readonly cardAgentId: string | undefined
  readonly cardType: CardType | undefined
  readonly persona: SavePersona
  /** The user has just branched it off from the open save. */
  readonly isNewBranch?: boolean
}

/**
 * Keeps an absent number apart from a real one such as 0, which readInt alone can't do because it
 * always returns a number.
 */
const readOptionalNumber = (value: unknown) => (isAbsent(value) ? undefined : readInt(value))
/**
 * Blank text counts as missing: "  " gives undefined and " a " gives "a".
 */
const readOptionalWord = (value: unknown) => textOf(value).trim() || undefined
/**
 * Keeps the count from 1 to 999. A missing count or 0 gives 1, and 5000 gives 999.
 */
const readSaveCount = (value: unknown) => Math.min(Math.max(readInt(value, 1), 1), 999)

/**
 * Never sets isNewBranch, since that isn't part of the answer. Code that has just made a branch
 * must add it to a copy.
 */
export function readStorySave(value: unknown): StorySave {
  // An answer that isn't an object is read like an empty one. The result is then a complete save
  // made of defaults, so getting a save back doesn't prove that the answer was valid.
  const object: JsonObject = asJsonObject(value) ?? {}
  return {
    conversationId: textOf(object.conversation_id),
    storyId: textOf(object.story_id),
    title: readRawText(object.title, '未命名故事'),
    coverUrl: textOf(object.cover_url),
    backgroundUrl: textOf(object.background_url),
    backgroundMusicId: textOf(object.background_music_id),
    backgroundMusicName: textOf(object.background_music_name),
    backgroundMusicUrl: textOf(object.background_music_url),
    introduction: textOf(object.introduction),
    storyVersion: readInt(object.story_version, 1),
    currentStoryVersion: readOptionalNumber(object.current_story_version),
    storyUpdated: readBool(object.story_updated, 'trimmed'),
    maxResponders: readInt(object.max_responders, 1),
    defaultModelType: readInt(object.default_model_type, 1),
    turnNo: readInt(object.turn_no),
    status: readRawText(object.status, 'ACTIVE'),
    characters: readObjectList(object.characters, readStoryCharacter),
    messages: readObjectList(object.messages, readStoryMessage),
    saveName: textOf(object.save_name),
    playerName: textOf(object.player_name),
    playerRole: textOf(object.player_role),
    storyType: normalizeStoryType(object.story_type),
    state: readStoryState(object),
    branchOfName: readOptionalWord(object.branch_of_name),
    branchMessageCount: readOptionalNumber(object.branch_message_count),
    saveCount: readSaveCount(object.save_count),
    cardAgentId: readOptionalWord(object.card_model_id),
    cardType: normalizeCardType(object.card_type),
    persona: readSavePersona(object),
  }
}

/** A save in the list of a story's saves. */
export interface StorySaveEntry {
  readonly conversationId: string
  /**
   * Falls back to "存档" in this list, while the full save and the recently played entry have no
   * such default.
   */
  readonly saveName: string
  /** The save that is continued by default. */
  readonly current: boolean
  readonly turnNo: number
  readonly chapter: string
  readonly sceneName: string | undefined
  readonly lastMessage: string
  /** The key of the ending that was reached. */
  readonly endingKind: string | undefined
  readonly branchOfName: string | undefined
  readonly branchMessageCount: number | undefined
  /**
   * Decides the order of the list only if updatedAt is undefined.
   */
  readonly createdAt: Date | undefined
  readonly updatedAt: Date | undefined
  readonly persona: SavePersona
}

/**
 * Doesn't reject an entry without an id. readStorySaves filters those out afterwards.
 */
const readStorySaveEntry = (object: JsonObject): StorySaveEntry => ({
  conversationId: textOf(object.conversation_id),
  saveName: readRawText(object.save_name, '存档'),
  current: readBool(object.current, 'trimmed'),
  turnNo: readInt(object.turn_no),
  chapter: textOf(object.chapter),
  sceneName: readOptionalWord(object.scene_name),
  lastMessage: textOf(object.last_message),
  endingKind: readOptionalWord(object.ending_kind),
  branchOfName: readOptionalWord(object.branch_of_name),
  branchMessageCount: readOptionalNumber(object.branch_message_count),
  createdAt: readTime(object.create_time),
  updatedAt: readTime(object.update_time),
  persona: readSavePersona(object),
})

/** The current save comes first, then all others, latest change first. */
export function readStorySaves(value: unknown): StorySaveEntry[] {
  // The last change counts, then the creation. A save with neither gets 0 and so comes after the
  // dated ones that share its current flag.
  const timeOf = ({ updatedAt, createdAt }: StorySaveEntry) => (updatedAt ?? createdAt)?.getTime() ?? 0
  // Entries without an id are dropped first, as there would be no save to open. The flags are
  // subtracted as numbers: if only b is current, 1 - 0 puts b first. If both are equal, the 0 lets
  // the times decide, with the larger one first. Entries that tie keep the order of the answer,
  // because the sort is stable.
  return readObjectList(value, readStorySaveEntry)
    .filter(({ conversationId }) => conversationId)
    .toSorted((a, b) => Number(b.current) - Number(a.current) || timeOf(b) - timeOf(a))
}

/** A save in the list of recently played ones. */
export interface PlayedStory {
  readonly conversationId: string
  readonly title: string
  readonly coverUrl: string
  readonly backgroundUrl: string
  readonly introduction: string
  readonly storyUpdated: boolean
  readonly turnNo: number
  readonly lastMessage: string
  /**
   * Undefined if the answer has no readable time. There is no creation time to fall back on here.
   */
  readonly updatedAt: Date | undefined
  readonly saveName: string
  readonly chapter: string
  readonly saveCount: number
}

/**
 * Expects an object, unlike readStorySave, which accepts any value. Title and save count follow
 * the same rules as in the full save, so a nameless story is called the same in both places. An
 * entry without an id isn't filtered out here.
 */
export const readPlayedStory = (object: JsonObject): PlayedStory => ({
  conversationId: textOf(object.conversation_id),
  title: readRawText(object.title, '未命名故事'),
  coverUrl: textOf(object.cover_url),
  backgroundUrl: textOf(object.background_url),
  introduction: textOf(object.introduction),
  storyUpdated: readBool(object.story_updated, 'trimmed'),
  turnNo: readInt(object.turn_no),
  lastMessage: textOf(object.last_message),
  updatedAt: readTime(object.update_time),
  saveName: textOf(object.save_name),
  chapter: textOf(object.chapter),
  saveCount: readSaveCount(object.save_count),
})
