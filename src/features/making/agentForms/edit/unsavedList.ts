import type { AgentCommand } from '@/shared/commands'
import type { DisplayRule } from '@/shared/displayRules'

/** What was not saved of a list that the service keeps apart from the agent. */
export interface UnsavedList<T> {
  readonly list: readonly T[]
  /** The service's list from which it was made. Without one that had not come yet, and these belong behind it. */
  readonly base?: readonly T[]
}

export interface UnsavedLists {
  readonly unsavedCommands?: UnsavedList<AgentCommand>
  readonly unsavedRules?: UnsavedList<DisplayRule>
}
