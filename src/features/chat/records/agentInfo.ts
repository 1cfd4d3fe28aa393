import { type JsonObject, textOf } from '@/core/json'
import { readFlag } from './reading'

/** The agent as its chat shows it. */
export interface ChatAgentInfo {
  readonly modelId: string
  readonly name: string
  readonly introduction: string
  readonly avatarUrl: string
  readonly backgroundVideoUrl: string
  readonly authorName: string
  /** The introduction is a page of its own making. */
  readonly hasBeauty: boolean
  readonly hasVoice: boolean
  /** Whether scripts may run in what the agent writes as HTML, in its sandbox. */
  readonly allowScript: boolean
}

export const parseChatAgentInfo = (object: JsonObject): ChatAgentInfo => ({
  modelId: textOf(object.model_id),
  name: textOf(object.model_name),
  introduction: textOf(object.model_introduction),
  avatarUrl: textOf(object.avatar_url),
  backgroundVideoUrl: textOf(object.background_video_url),
  authorName: textOf(object.author_name),
  hasBeauty: readFlag(object.has_beauty),
  hasVoice: readFlag(object.has_voice),
  allowScript: readFlag(object.allow_script),
})

export const NO_AGENT: ChatAgentInfo = parseChatAgentInfo({})
