import { type JsonObject, readBool, readInt, readObjectList, readRawText, textOf } from '@/core/json'
import { isCustomCharacter, normalizeStoryType } from '@/shared/stories'
import {
  agentMember,
  type CastMember,
  customMember,
  newChapter,
  newOpeningLine,
  parseStoryAgentOption,
  type StoryAgentOption,
  type StoryDraft,
} from './storyDraft'

/** A story for the editor, with all unfinished parts. The next save deletes everything that is missing here. */
export interface AuthorStory {
  readonly id: string
  readonly version: number
  readonly status: string
  readonly playCount: number
  readonly coverUrl: string
  readonly backgroundUrl: string
  readonly draft: StoryDraft
  /** The agents that play in the story, as the author can choose them. */
  readonly agents: readonly StoryAgentOption[]
}

/** The service's title for stories without one. */
const UNTITLED = '未命名故事'

const readAgent = (object: JsonObject): StoryAgentOption => ({
  ...parseStoryAgentOption(object),
  owned: !readBool(object.external_story_grant, 'trimmed'),
})

function readMember(object: JsonObject): CastMember {
  const inStory = { role: readRawText(object.story_role), secret: readRawText(object.secret) }
  if (!isCustomCharacter(object)) return { ...agentMember(readAgent(object)), ...inStory }
  return customMember({
    id: textOf(object.model_id),
    name: readRawText(object.model_name),
    avatarUrl: textOf(object.avatar_url),
    sex: textOf(object.sex),
    persona: readRawText(object.persona),
    introduction: textOf(object.model_introduction),
    ...inStory,
  })
}

function readDraft(object: JsonObject): StoryDraft {
  const title = readRawText(object.title)
  const musicId = textOf(object.background_music_id)
  return {
    title: title === UNTITLED ? '' : title,
    introduction: readRawText(object.introduction),
    sceneSetting: readRawText(object.scene_setting),
    storyType: normalizeStoryType(object.story_type),
    playerRole: readRawText(object.player_role),
    directorRules: readRawText(object.director_rules),
    backgroundMusic: musicId
      ? { id: musicId, name: textOf(object.background_music_name), url: textOf(object.background_music_url) }
      : undefined,
    cast: readObjectList(object.characters, readMember),
    openingLines: readObjectList(object.opening_messages, ({ model_id: speakerId, content }) => ({
      ...newOpeningLine(textOf(speakerId)),
      content: readRawText(content),
    })),
    chapters: readObjectList(object.chapters, ({ title, goal }) => ({
      ...newChapter(),
      title: readRawText(title),
      goal: readRawText(goal),
    })),
  }
}

export const readAuthorStory = (object: JsonObject): AuthorStory => ({
  id: textOf(object.story_id),
  version: readInt(object.version, 1),
  status: readRawText(object.status, 'DRAFT'),
  playCount: readInt(object.play_count),
  coverUrl: textOf(object.cover_url),
  backgroundUrl: textOf(object.background_url),
  draft: readDraft(object),
  agents: readObjectList(object.characters, (character) => character)
    .filter((character) => !isCustomCharacter(character))
    .map(readAgent),
})
