import { pickTextOr, readTruthy } from '@/core/fields'
import { asJsonObject, type JsonObject } from '@/core/json'
import type { StoryDetail } from '@/shared/stories'

/** The agent or story that the comments belong to. */
export interface CommentTargetSummary {
  readonly id: string
  /** The cover, for a story. */
  readonly avatarUrl: string
  readonly name: string
  readonly introduction: string
  readonly authorId: string
  readonly backgroundUrl: string
  readonly commentsClosed: boolean
}

const INTRODUCTIONS = ['introduction', 'introduce', 'opening_remarks', 'sign'].flatMap((name) => {
  const camel = name.replace(/(?:^|_)(.)/g, (_, letter: string) => letter.toUpperCase())
  return [`model_${name}`, `model${camel}`]
})
const BACKGROUNDS = ['bg_url', 'bgUrl', 'background_url', 'backgroundUrl', 'cover_url', 'coverUrl']

/**
 * Reads agents of the app and of the simulated phone. Versions of the service use different names for the same field.
 */
export function readAgentSummary(answer: JsonObject, agentId: string): CommentTargetSummary {
  const agent = asJsonObject(answer.data) ?? asJsonObject(answer.result) ?? answer
  return {
    id: pickTextOr(agent, ['model_id', 'modelId'], agentId),
    avatarUrl: pickTextOr(agent, ['avatar_url', 'avatarUrl']),
    name: pickTextOr(agent, ['model_name', 'modelName'], '未命名智能体'),
    introduction: pickTextOr(agent, INTRODUCTIONS),
    authorId: pickTextOr(agent, ['author_id', 'authorId']),
    backgroundUrl: pickTextOr(agent, BACKGROUNDS),
    commentsClosed: readTruthy(agent.comments_closed ?? agent.commentsClosed),
  }
}

export const summarizeStory = (story: StoryDetail, id: string): CommentTargetSummary => ({
  id,
  avatarUrl: story.coverUrl,
  name: story.title,
  introduction: story.introduction,
  authorId: story.authorId,
  backgroundUrl: story.backgroundUrl,
  commentsClosed: false,
})
