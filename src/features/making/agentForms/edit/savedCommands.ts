import type { AgentCommand } from '@/shared/commands'
import { joinLists } from '@/shared/formChanges'
import type { AgentForm } from '../agentForm'
import { isBegunCommand, isCompleteCommand } from '../agentJson'
import { fetchCommands, saveCommands } from '../api'
import { createSavedList } from './savedList'

/** The price and the field `order` don't count as changes. A new position in the list does. */
const wordsOf = ({ name, description, prompt, enabled }: AgentCommand) => ({ name, description, prompt, enabled })

export const nameCommand = (command: AgentCommand): string => JSON.stringify(wordsOf(command))

/** The commands of an existing agent. They can be saved separately, without a new review of the agent. */
export const createSavedCommands = (agentId: string, form: AgentForm) =>
  createSavedList<AgentCommand>({
    wordsOf,
    isBegun: isBegunCommand,
    isComplete: isCompleteCommand,
    unite: (first, more) => joinLists([], first, more, nameCommand),
    read: () => form.draft.get().commands,
    write: (commands) => form.patch({ commands }),
    fetch: () => fetchCommands(agentId).catch(() => fetchCommands(agentId)),
    send: (commands) => saveCommands(agentId, commands),
  })

export type SavedCommands = ReturnType<typeof createSavedCommands>
