import type { AgentCommand } from '@/shared/commands'
import { joinLists } from '@/shared/formChanges'
import type { AgentForm } from '../agentForm'
import { isBegunCommand, isCompleteCommand } from '../agentJson'
import { fetchCommands, saveCommands } from '../api'
import { createSavedList } from './savedList'

/** Their price and order make no difference worth a request. */
const wordsOf = ({ name, description, prompt, enabled }: AgentCommand) => ({ name, description, prompt, enabled })

export const nameCommand = (command: AgentCommand): string => JSON.stringify(wordsOf(command))

/** The commands that an agent has already. They can be saved by themselves, without a new review of the agent. */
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
