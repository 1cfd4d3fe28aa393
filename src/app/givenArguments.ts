import type { RouteState } from '@/core/router'
import type { SharedMessage } from '@/shared/records/sharedMessage'

/** The arguments of pages, with their current names. `routeArguments.ts` also reads older names. */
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

/** The agent to call or write to. */
export interface CalledArgs {
  model_id: string
  agent_name?: string
  avatar_url?: string
  source?: string
}

export interface GameArgs {
  sessionId: string
}

export interface MatchArgs {
  matchId: string
}

export interface PhoneChatArgs {
  model_id: string
  lock_package?: string
  lock_app_name?: string
  /** From another app of the phone. It is an object because a reload drops objects: it must not be sent again. */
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
