import { fetchActiveArchive } from '@/shared/archives'
import { loadOrTell, showToast, tellFailure } from '@/ui/feedback'
import type { ArchivesInput } from './archives/conversationArchives'
import type { CommandMarketInput } from './market/CommandMarketSheet'
import type { MemorySheetInput } from './memory/ConversationMemorySheet'
import type { GreetingSettingsInput } from './settings/GreetingSettingsSheet'
import type { ProactiveSettingsInput } from './settings/ProactiveSettingsSheet'

/** Opens a sheet together with its code: a chat needs none of them to show its messages. */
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

/** "对话约束" for one agent: answers true when it was saved. */
export const openConversationConstraint = (agentId: string) =>
  openWith(
    () => import('./constraint/ConversationConstraintSheet'),
    (code) => code.openConversationConstraint(agentId),
  )

/** "指令广场" for the agent that is being edited. Answers what was imported, or nothing. */
export const openCommandMarket = (input: CommandMarketInput) =>
  openWith(
    () => import('./market/CommandMarketSheet'),
    (code) => code.openCommandMarket(input),
  )

/** "记忆与总结" of one conversation. */
export const openConversationMemory = (input: MemorySheetInput) =>
  openWith(
    () => import('./memory/ConversationMemorySheet'),
    (code) => code.openConversationMemory(input),
  )

/** The same for the conversation that is open in a chat. Not knowing which one that is, it opens none. */
export async function openChatMemory(agentId: string): Promise<void> {
  try {
    const archive = await fetchActiveArchive(agentId)
    await openConversationMemory({ conversationId: archive?.id ? `${agentId}#${archive.id}` : agentId })
  } catch (error) {
    tellFailure(error, '档案读取失败', showToast)
  }
}

/** When an agent says good morning and good night. Each change is saved at once and handed to `onSaved`. */
export const openGreetingSettings = (input: GreetingSettingsInput) =>
  openWith(
    () => import('./settings/GreetingSettingsSheet'),
    (code) => code.openGreetingSettings(input),
  )

/** Whether and how often an agent writes of its own accord. Each change is saved at once and handed to `onSaved`. */
export const openProactiveSettings = (input: ProactiveSettingsInput) =>
  openWith(
    () => import('./settings/ProactiveSettingsSheet'),
    (code) => code.openProactiveSettings(input),
  )
