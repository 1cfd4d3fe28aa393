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

/** An agent may have been reviewed since the draft was left, or the story was saved. */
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
