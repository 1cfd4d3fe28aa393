import { newRequestId } from '@/core/api'
import { readUnlessNo } from '@/core/fields'
import { type JsonObject, readInt, readRawText, textOf } from '@/core/json'
import { undoChanges } from '@/shared/formChanges'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import type { StoryCharacter, StoryDetail, StoryType } from '@/shared/stories'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { newStoryCharacter, type StoryCustomCharacter } from '../characterSheet/storyCharacter'

export const MOST_CHARACTERS = 8
export const MOST_OPENING_LINES = 40
export const MOST_CHAPTERS = 8

/** An agent that its author may let play. */
export interface StoryAgentOption {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  /** Reviewed and public; others keep a story from being published. */
  readonly publishable: boolean
  /** The author's own, or one of a friend that may play too. */
  readonly owned: boolean
}

const isPublic = (status: number | undefined, preStatus: number | undefined) => status === 1 && preStatus === 1

export const parseStoryAgentOption = (object: JsonObject): StoryAgentOption => ({
  agentId: textOf(object.model_id),
  name: readRawText(object.model_name, '未命名智能体'),
  avatarUrl: textOf(object.avatar_url),
  introduction: stripHtmlMarkup(textOf(object.model_introduction)),
  publishable: isPublic(readInt(object.status), readInt(object.pre_status)),
  owned: readUnlessNo(object.owned),
})

/** Somebody who acts in the story: made for it alone, or an agent, which has no texts here but its role and secret. */
export interface CastMember extends StoryCustomCharacter {
  readonly isAgent: boolean
  readonly publishable: boolean
}

export const customMember = (character: StoryCustomCharacter): CastMember => ({
  ...character,
  isAgent: false,
  publishable: true,
})

export const agentMember = ({ agentId, name, avatarUrl, introduction, publishable }: StoryAgentOption): CastMember => ({
  ...newStoryCharacter(),
  id: agentId,
  name,
  avatarUrl,
  introduction,
  isAgent: true,
  publishable,
})

/** A line that players see first. The key is for its place on the screen alone. */
export interface OpeningLineEntry {
  readonly key: string
  readonly speakerId: string
  readonly content: string
}

export interface ChapterEntry {
  readonly key: string
  readonly title: string
  /** What must happen in it; players don't see it. */
  readonly goal: string
}

/** What an author writes. The pictures are in fields of their own. */
export interface StoryDraft {
  readonly title: string
  readonly introduction: string
  readonly sceneSetting: string
  readonly storyType: StoryType
  readonly playerRole: string
  readonly directorRules: string
  readonly backgroundMusic: Omit<BackgroundMusic, 'tags'> | undefined
  readonly cast: readonly CastMember[]
  readonly openingLines: readonly OpeningLineEntry[]
  readonly chapters: readonly ChapterEntry[]
}

export const NEW_STORY: StoryDraft = {
  title: '',
  introduction: '',
  sceneSetting: '',
  storyType: 'OPEN',
  playerRole: '',
  directorRules: '',
  backgroundMusic: undefined,
  cast: [],
  openingLines: [],
  chapters: [],
}

export const newOpeningLine = (speakerId: string): OpeningLineEntry => ({ key: newRequestId(), speakerId, content: '' })
export const newChapter = (): ChapterEntry => ({ key: newRequestId(), title: '', goal: '' })

/** What a record without a title is called. */
const UNTITLED = '未命名故事'

/** An agent of a stored story as its author could have chosen it. */
const optionOf = (record: StoryCharacter): StoryAgentOption => ({
  agentId: record.agentId,
  name: record.name,
  avatarUrl: record.avatarUrl,
  introduction: record.introduction,
  publishable: isPublic(record.status, record.preStatus),
  owned: !record.externalGrant,
})

function readMember(record: StoryCharacter, agents: readonly StoryAgentOption[]): CastMember {
  const { agentId, name, avatarUrl, introduction, sex, persona = '', storyRole = '', secret = '' } = record
  const own = { role: storyRole, secret }
  if (!record.isCustom) {
    const agent = agents.find((option) => option.agentId === agentId) ?? optionOf(record)
    return { ...agentMember(agent), ...own }
  }
  const known = sex === '男' || sex === '女' ? sex : ''
  return customMember({ id: agentId, name, avatarUrl, introduction, persona, sex: known, ...own })
}

/** The agents to choose from, with those of a stored story that are no longer among them. */
export const uniteAgents = (agents: readonly StoryAgentOption[], story: StoryDetail): StoryAgentOption[] => [
  ...agents,
  ...story.characters
    .filter(({ isCustom, agentId }) => !isCustom && !agents.some((agent) => agent.agentId === agentId))
    .map(optionOf),
]

export function loadStoryIntoDraft(story: StoryDetail, agents: readonly StoryAgentOption[]): StoryDraft {
  const { title, introduction, sceneSetting = '', storyType, playerRole, directorRules = '' } = story
  const { backgroundMusicId: id, backgroundMusicName: name, backgroundMusicUrl: url } = story
  return {
    title: title === UNTITLED ? '' : title,
    introduction,
    sceneSetting,
    storyType,
    playerRole,
    directorRules,
    backgroundMusic: id ? { id, name, url } : undefined,
    cast: story.characters.map((character) => readMember(character, agents)),
    openingLines: story.openingMessages.map(({ speakerAgentId, content }) => ({
      ...newOpeningLine(speakerAgentId),
      content,
    })),
    chapters: story.chapters.map((chapter) => ({ ...newChapter(), ...chapter })),
  }
}

/** An agent may have been reviewed since the draft was left. */
export const refreshAgents = (draft: StoryDraft, agents: readonly StoryAgentOption[]): StoryDraft => ({
  ...draft,
  cast: draft.cast.map((member) => {
    const agent = member.isAgent && agents.find(({ agentId }) => agentId === member.id)
    return agent ? { ...agentMember(agent), role: member.role, secret: member.secret } : member
  }),
})

/** Takes restored work out of a story again, except what was written on since, and whoever speaks there. */
export function undoUnsaved(unsaved: StoryDraft, stored: StoryDraft, now: StoryDraft): StoryDraft {
  const draft = { ...now, ...undoChanges(unsaved, stored, now) }
  const isMissing = ({ id }: CastMember) =>
    !draft.cast.some((member) => member.id === id) && draft.openingLines.some(({ speakerId }) => speakerId === id)
  return [...now.cast, ...stored.cast].filter(isMissing).reduce(putStoryCharacter, draft)
}

/** Whoever leaves the story takes along what they say at its beginning. */
export const removeStoryCharacter = (draft: StoryDraft, id: string): StoryDraft => ({
  ...draft,
  cast: draft.cast.filter((member) => member.id !== id),
  openingLines: draft.openingLines.filter(({ speakerId }) => speakerId !== id),
})

/** Puts somebody where the one with their id stands, or behind the others while there is room. */
export function putStoryCharacter(draft: StoryDraft, member: CastMember): StoryDraft {
  const isKnown = draft.cast.some(({ id }) => id === member.id)
  if (!isKnown && draft.cast.length >= MOST_CHARACTERS) return draft
  const cast = isKnown ? draft.cast.map((other) => (other.id === member.id ? member : other)) : [...draft.cast, member]
  return { ...draft, cast }
}
