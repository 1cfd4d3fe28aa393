import type { AgentCommand } from '@/shared/commands'
import type { DisplayRule } from '@/shared/displayRules'

/** Unsaved changes of a list that is saved separately from the agent. */
export interface UnsavedList<T> {
  readonly list: readonly T[]
  /**
   * The service's list on which `list` is based. Undefined if it hadn't been loaded yet: `list` is then added at its
   * end.
   */
  readonly base?: readonly T[]
}

export interface UnsavedLists {
  readonly unsavedCommands?: UnsavedList<AgentCommand>
  readonly unsavedRules?: UnsavedList<DisplayRule>
}
