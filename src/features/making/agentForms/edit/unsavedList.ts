import type { AgentCommand } from '@/shared/commands'
import type { DisplayRule } from '@/shared/displayRules'

/** What was not saved of a list that the service keeps apart from the agent. */
export interface UnsavedList<T> {
  readonly list: readonly T[]
  /** It takes the place of the service's list. Otherwise that had not come yet, and these belong behind it. */
  readonly isWhole: boolean
}

export interface UnsavedLists {
  readonly unsavedCommands?: UnsavedList<AgentCommand>
  readonly unsavedRules?: UnsavedList<DisplayRule>
}
