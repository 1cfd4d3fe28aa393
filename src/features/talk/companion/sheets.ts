import { fetchActiveArchive } from '@/shared/archives'
import { loadOrTell, showToast, tellFailure } from '@/ui/feedback'
import type { ArchivesInput } from './archives/conversationArchives'
import type { CommandMarketInput } from './market/CommandMarketSheet'
import type { MemorySheetInput } from './memory/ConversationMemorySheet'
import type { GreetingSettingsInput } from './settings/GreetingSettingsSheet'
import type { ProactiveSettingsInput } from './settings/ProactiveSettingsSheet'

/** Loads a sheet's code when the sheet is opened, because a chat doesn't need it to show its messages. */
async function openWith<M, R>(load: () => Promise<M>, open: (code: M) => Promise<R>): Promise<R | undefined> {
  const code = await loadOrTell(load)
  return code && open(code)
}

/** "对话档案": the conversations that a user has with one agent. */
export const openConversationArchives = (input: ArchivesInput) =>
  openWith(
    () => import('./archives/ConversationArchivesSheet'),
    (code) => code.openConversationArchives(input),
  )

/** "对话约束": how the agent should talk to the user. Returns true if it was saved. */
export const openConversationConstraint = (agentId: string) =>
  openWith(
    () => import('./constraint/ConversationConstraintSheet'),
    (code) => code.openConversationConstraint(agentId),
  )

/**
 * "指令广场": lets the user import a command for the agent that is being edited. Returns undefined if none was imported.
 */
export const openCommandMarket = (input: CommandMarketInput) =>
  openWith(
    () => import('./market/CommandMarketSheet'),
    (code) => code.openCommandMarket(input),
  )

/** "记忆与总结": the permanent memory of one conversation. */
export const openConversationMemory = (input: MemorySheetInput) =>
  openWith(
    () => import('./memory/ConversationMemorySheet'),
    (code) => code.openConversationMemory(input),
  )

/** Opens the memory of the archive that is open in the chat. If that can't be loaded, only tells the user. */
export async function openChatMemory(agentId: string): Promise<void> {
  try {
    const archive = await fetchActiveArchive(agentId)
    await openConversationMemory({ conversationId: archive?.id ? `${agentId}#${archive.id}` : agentId })
  } catch (error) {
    tellFailure(error, '档案读取失败', showToast)
  }
}

/**
 * Lets the user choose when an agent says good morning and good night. Each change is saved and passed to `onSaved`.
 */
export const openGreetingSettings = (input: GreetingSettingsInput) =>
  openWith(
    () => import('./settings/GreetingSettingsSheet'),
    (code) => code.openGreetingSettings(input),
  )

/**
 * Lets the user choose whether and how often an agent writes by itself. Each change is saved and passed to `onSaved`.
 */
export const openProactiveSettings = (input: ProactiveSettingsInput) =>
  openWith(
    () => import('./settings/ProactiveSettingsSheet'),
    (code) => code.openProactiveSettings(input),
  )
