import { fetchActiveArchive } from '@/shared/archives'
import { showToast, tellFailure } from '@/ui/feedback'
import type { ArchivesInput } from './archives/conversationArchives'
import type { CommandMarketInput } from './market/CommandMarketSheet'
import type { MemorySheetInput } from './memory/ConversationMemorySheet'
import type { GreetingSettingsInput } from './settings/GreetingSettingsSheet'

/** Sheets come with their code when they are opened: a chat needs none of them to show its messages. */
const sheets = {
  archives: () => import('./archives/ConversationArchivesSheet'),
  constraint: () => import('./constraint/ConversationConstraintSheet'),
  market: () => import('./market/CommandMarketSheet'),
  memory: () => import('./memory/ConversationMemorySheet'),
  greetings: () => import('./settings/GreetingSettingsSheet'),
}

/** "对话档案": the conversations that a user has with one agent. */
export const openConversationArchives = async (input: ArchivesInput) =>
  (await sheets.archives()).openConversationArchives(input)

/** "对话约束" for one agent: answers true when it was saved. */
export const openConversationConstraint = async (agentId: string) =>
  (await sheets.constraint()).openConversationConstraint(agentId)

/** "指令广场" for the agent that is being edited. Answers what was imported, or nothing. */
export const openCommandMarket = async (input: CommandMarketInput) => (await sheets.market()).openCommandMarket(input)

/** "记忆与总结" of one conversation. */
export const openConversationMemory = async (input: MemorySheetInput) =>
  (await sheets.memory()).openConversationMemory(input)

/** The same for the conversation that is open in a chat. Not knowing which one that is, it opens none. */
export async function openChatMemory(agentId: string): Promise<void> {
  try {
    const archive = await fetchActiveArchive(agentId)
    await openConversationMemory({ conversationId: archive?.id ? `${agentId}#${archive.id}` : agentId })
  } catch (error) {
    tellFailure(error, '档案读取失败', showToast)
  }
}

/** When an agent says good morning and good night. */
export const openGreetingSettings = async (input: GreetingSettingsInput) =>
  (await sheets.greetings()).openGreetingSettings(input)

export { ChatHtmlView, type ChatHtmlViewProps } from './html/ChatHtmlView'
export { hasActiveContent } from './html/contentChecks'
export { drawCardsAhead } from './html/drawAhead'
export { CARD_TAP } from './html/htmlCard'
export { screenHeight } from './html/screenHeight'
export { type Introduction, openIntroPage } from './intro/CharacterIntroPage'
export { BeautifiedIntroCard, HtmlIntroCard } from './intro/introCards'
export { wrapPlainTextAsHtml } from './intro/introText'
export type { MarketImportResult } from './market/CommandMarketSheet'
export { ReminderCard } from './reminder/ReminderCard'
export { parseReminderEntry, type ReminderEntry } from './reminder/reminderEntry'
export { DisplayRulesEditor } from './rules/DisplayRulesEditor'
export { CompanionRows } from './settings/CompanionRows'
