import { isAbsent, type JsonObject, readBool, readInt, readObjectList, readRawText, textOf } from '@/core/json'
import {
  type EndingRank,
  readEndingRank,
  readStoryEnding,
  readStoryGameState,
  type StoryEnding,
  type StoryGameState,
} from '@/shared/stories'

/** A suggestion for the user's next turn. */
export interface StorySuggestion {
  readonly label: string
  readonly text: string
}

/** How much a character likes the user, from 0 to 100. */
export interface StoryAffection {
  readonly agentId: string
  readonly agentName: string
  readonly avatarUrl: string
  readonly value: number
  readonly stage: string
}

export interface AffectionChange {
  readonly agentId: string
  readonly delta: number
  readonly reason: string
}

/** The progress of a save. */
export interface StoryState {
  /** The chapter's title, or the scene if the story has no chapters. */
  readonly chapter: string
  readonly sceneName: string | undefined
  /** What has happened so far. */
  readonly summary: string | undefined
  readonly suggestions: readonly StorySuggestion[]
  readonly affection: readonly StoryAffection[]
  /** What the last turn has changed. */
  readonly affectionChanges: readonly AffectionChange[]
  readonly ending: StoryEnding | undefined
  readonly endingRank: EndingRank | undefined
  readonly chapterNumber: number | undefined
  readonly chapterTotal: number | undefined
  readonly chapterTitles: readonly string[]
  /** The last turn has started a new chapter. */
  readonly chapterAdvanced: boolean
  /** Whether the answer contains chapters. If not, the known ones are kept. */
  readonly hasChapterInfo: boolean
  readonly game: StoryGameState | undefined
}

const STAGES: readonly (readonly [number, string])[] = [
  [85, '心意相通'],
  [65, '亲近'],
  [45, '有好感'],
  [25, '熟悉'],
]

const affectionStage = (value: number): string => STAGES.find(([from]) => value >= from)?.[1] ?? '疏远'

function readAffection(object: JsonObject): StoryAffection {
  const value = Math.min(Math.max(readInt(object.value, 30), 0), 100)
  return {
    agentId: textOf(object.model_id),
    agentName: readRawText(object.model_name, '角色'),
    avatarUrl: textOf(object.avatar_url),
    value,
    stage: textOf(object.stage).trim() || affectionStage(value),
  }
}

const readChange = (object: JsonObject): AffectionChange => ({
  agentId: textOf(object.model_id),
  delta: readInt(object.delta),
  reason: textOf(object.reason),
})

function readSuggestion({ label, text }: JsonObject): StorySuggestion {
  const words = textOf(text).trim()
  return { label: textOf(label).trim() || words, text: words }
}

const readNumber = (value: unknown) => (isAbsent(value) ? undefined : readInt(value))

/** Reads the state from a save or an event, which contain its fields beside their own. */
export const readStoryState = (object: JsonObject): StoryState => ({
  chapter: textOf(object.chapter).trim(),
  sceneName: textOf(object.scene_name).trim() || undefined,
  summary: textOf(object.summary).trim() || undefined,
  suggestions: readObjectList(object.suggestions, readSuggestion).filter(({ text }) => text),
  affection: readObjectList(object.affection, readAffection).filter(({ agentId }) => agentId),
  affectionChanges: readObjectList(object.affection_changes, readChange).filter(
    ({ agentId, delta }) => agentId && delta !== 0,
  ),
  ending: readStoryEnding(object.ending),
  endingRank: readEndingRank(object.ending_rank),
  chapterNumber: readNumber(object.chapter_number),
  chapterTotal: readNumber(object.chapter_total),
  chapterTitles: Array.isArray(object.chapter_titles)
    ? object.chapter_titles.map((title) => textOf(title).trim()).filter(Boolean)
    : [],
  chapterAdvanced: readBool(object.chapter_advanced, 'trimmed'),
  hasChapterInfo: 'chapter_total' in object,
  game: readStoryGameState(object.game),
})

export const EMPTY_STATE: StoryState = readStoryState({})

/** Adds the state of an event. If parts such as the chapters or the ending are missing in it, the old ones are kept. */
export function mergeStoryState(old: StoryState, incoming: StoryState): StoryState {
  const { chapterNumber, chapterTotal, chapterTitles } = incoming.hasChapterInfo ? incoming : old
  return {
    ...incoming,
    chapter: incoming.chapter || old.chapter,
    sceneName: incoming.sceneName ?? old.sceneName,
    summary: incoming.summary ?? old.summary,
    affection: incoming.affection.length > 0 ? incoming.affection : old.affection,
    ending: incoming.ending ?? old.ending,
    game: incoming.game ?? old.game,
    chapterNumber,
    chapterTotal,
    chapterTitles,
    hasChapterInfo: incoming.hasChapterInfo || old.hasChapterInfo,
  }
}

/** Removes what only belongs to the last turn. */
export const withoutTurnExtras = (state: StoryState): StoryState => ({
  ...state,
  affectionChanges: [],
  endingRank: undefined,
  chapterAdvanced: false,
})
