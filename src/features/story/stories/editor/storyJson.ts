/*
 * Turns an editor draft into the JSON body that saves a story. Texts are trimmed here, so the
 * draft itself can keep spaces while the author types, and blank chapters are dropped. The cast
 * goes through its own mapper, which sends less for agents than for characters made for the story.
 */
import type { JsonObject } from '@/core/json'
import { nonBlankChapters } from './checkStory'
import type { CastMember, StoryDraft } from './storyDraft'

/**
 * For an agent only the id, role and secret are sent. Any other member is marked `custom` and
 * carries its whole profile. Spreading `false` adds no keys, so an agent's entry has no empty
 * profile fields.
 */
const memberToJson = ({ id, isAgent, ...member }: CastMember) => ({
  model_id: id,
  story_role: member.role.trim(),
  secret: member.secret.trim(),
  ...(!isAgent && {
    custom: true,
    name: member.name.trim(),
    avatar_url: member.avatarUrl.trim(),
    sex: member.sex,
    persona: member.persona.trim(),
    introduction: member.introduction.trim(),
  }),
})

export interface StoryBodyInputs {
  /** Undefined for a story that the service doesn't have yet. */
  readonly storyId?: string
  /**
   * Left out of the body when undefined, whereas version 0 would still be sent.
   */
  readonly version?: number
  /**
   * An empty URL is sent as null, and so is an empty background URL.
   */
  readonly coverUrl: string
  readonly backgroundUrl: string
}

/**
 * The body of a save. It also contains the chapters of open stories, so that they aren't lost if the author changes the
 * type back.
 */
export function buildStorySaveBody(draft: StoryDraft, inputs: StoryBodyInputs): JsonObject {
  const { storyId, version, coverUrl, backgroundUrl } = inputs
  const { backgroundMusic: music } = draft
  return {
    ...(storyId !== undefined && { story_id: storyId }),
    ...(version !== undefined && { version }),
    title: draft.title.trim(),
    cover_url: coverUrl || null,
    background_url: backgroundUrl || null,
    background_music_id: music?.id ?? '',
    background_music_name: music?.name ?? '',
    background_music_url: music?.url ?? '',
    introduction: draft.introduction.trim(),
    scene_setting: draft.sceneSetting.trim(),
    default_model_type: 1,
    story_type: draft.storyType,
    player_role: draft.playerRole.trim(),
    director_rules: draft.directorRules.trim(),
    characters: draft.cast.map(memberToJson),
    chapters: nonBlankChapters(draft.chapters).map(({ title, goal }) => ({
      title: title.replace(/\s+/g, ' ').trim(),
      goal: goal.trim(),
    })),
    opening_messages: draft.openingLines.map(({ speakerId, content }) => ({
      model_id: speakerId,
      content: content.trim(),
    })),
  }
}
