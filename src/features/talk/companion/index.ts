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
export {
  fetchCompanionSetting,
  fetchProactiveSetting,
  saveCompanionSetting,
  saveProactiveSetting,
} from './settings/api'
export { CompanionRows } from './settings/CompanionRows'
export { type CompanionScope, type CompanionSetting, describeGreetings } from './settings/companionSetting'
export { FrequencyOptionRow, SheetNote } from './settings/pieces'
export {
  PROACTIVE_FREQUENCIES,
  type ProactiveFrequency,
  type ProactiveSetting,
  parseProactiveSetting,
} from './settings/proactiveSetting'
export {
  openChatMemory,
  openCommandMarket,
  openConversationArchives,
  openConversationConstraint,
  openConversationMemory,
  openGreetingSettings,
} from './sheets'
