import type { RouteState } from '@/core/router'
import type { SharedMessage } from '@/shared/records/sharedMessage'

/** What openers hand over, by the names that they use now. Readers take older ones too. */
export type Given<Args> = RouteState<Args>

export interface AgentArgs {
  model_id: string
  model_name?: string
  avatar_url?: string
}

export type ResultArgs = AgentArgs & { result_id?: string }

export type CommentArgs<Target> = Target & {
  shared_messages?: readonly SharedMessage[]
  share_background_url?: string
  initial_comment_id?: string
}

/** An agent that is called or written to. */
export interface CalledArgs {
  model_id: string
  agent_name?: string
  avatar_url?: string
  source?: string
}

/** Live objects that one page hands to the next. */
export interface LiveArgs {
  repository?: object
}

export type GameArgs = LiveArgs & { sessionId: string }

export type MatchArgs = LiveArgs & { matchId: string }

export interface PhoneChatArgs {
  model_id: string
  lock_package?: string
  lock_app_name?: string
  /** From another app of the phone. In an object of its own, which a reload drops: nothing is sent twice. */
  shared?: { text?: string; image?: string }
}

export interface SharedRecordArgs {
  agent_id: string
  messages: readonly SharedMessage[]
  target_type?: string
  profile_type?: string
  agent_name?: string
  agent_avatar_url?: string
  background_url?: string
}

export interface GroupArgs {
  group_id: string
  group_name?: string
  chat_background_url?: string
}
