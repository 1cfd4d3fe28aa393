import { newRequestId } from '@/core/api'
import { readUnlessNo } from '@/core/fields'
import { type JsonObject, readInt, readRawText, textOf } from '@/core/json'
import { undoChanges } from '@/shared/formChanges'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import type { StoryType } from '@/shared/stories'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { newStoryCharacter, type StoryCustomCharacter } from '../characterSheet/storyCharacter'

export const MOST_CHARACTERS = 8
export const MOST_OPENING_LINES = 40
export const MOST_CHAPTERS = 8

/** An agent that the author can add to a story. */
export interface StoryAgentOption {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string
  readonly introduction: string
  /** Reviewed and public. A story with other agents can't be published. */
  readonly publishable: boolean
  /** False for somebody else's agent that may also play. */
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

/** A character of the story, or an agent. Of an agent, only `role` and `secret` can be changed here. */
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

/** A line that players see first. Only the editor uses the key. */
export interface OpeningLineEntry {
  readonly key: string
  readonly speakerId: string
  readonly content: string
}

export interface ChapterEntry {
  readonly key: string
  readonly title: string
  /** What must happen in the chapter. Players don't see it. */
  readonly goal: string
}

/** What the author writes. The pictures are in separate fields. */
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

/** Updates the agents, which may have been reviewed since the story was saved. */
export const refreshAgents = (draft: StoryDraft, agents: readonly StoryAgentOption[]): StoryDraft => ({
  ...draft,
  cast: draft.cast.map((member) => {
    const agent = member.isAgent && agents.find(({ agentId }) => agentId === member.id)
    return agent ? { ...agentMember(agent), role: member.role, secret: member.secret } : member
  }),
})

/** Discards restored changes, but keeps newer ones, with the characters that speak in them. */
export function undoUnsaved(unsaved: StoryDraft, stored: StoryDraft, now: StoryDraft): StoryDraft {
  const draft = { ...now, ...undoChanges(unsaved, stored, now) }
  const isMissing = ({ id }: CastMember) =>
    !draft.cast.some((member) => member.id === id) && draft.openingLines.some(({ speakerId }) => speakerId === id)
  return [...now.cast, ...stored.cast].filter(isMissing).reduce(putStoryCharacter, draft)
}

/** Also removes the character's opening lines. */
export const removeStoryCharacter = (draft: StoryDraft, id: string): StoryDraft => ({
  ...draft,
  cast: draft.cast.filter((member) => member.id !== id),
  openingLines: draft.openingLines.filter(({ speakerId }) => speakerId !== id),
})

/** Replaces the character with the same id, or adds a new one if there is room. */
export function putStoryCharacter(draft: StoryDraft, member: CastMember): StoryDraft {
  const isKnown = draft.cast.some(({ id }) => id === member.id)
  if (!isKnown && draft.cast.length >= MOST_CHARACTERS) return draft
  const cast = isKnown ? draft.cast.map((other) => (other.id === member.id ? member : other)) : [...draft.cast, member]
  return { ...draft, cast }
}
