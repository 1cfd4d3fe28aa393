export { ChatHtmlView } from './html/ChatHtmlView'
export { hasActiveContent } from './html/contentChecks'
export { drawCardsAhead } from './html/drawAhead'
export { CARD_TAP } from './html/htmlCard'
export { screenHeight } from './html/screenHeight'
export type { Introduction } from './intro/CharacterIntroPage'
export { BeautifiedIntroCard, HtmlIntroCard } from './intro/introCards'
export { ReminderCard } from './reminder/ReminderCard'
export { DisplayRulesEditor } from './rules/DisplayRulesEditor'
export { fetchCompanionSetting, saveCompanionSetting } from './settings/api'
export { CompanionRows } from './settings/CompanionRows'
export { describeGreetings } from './settings/companionSetting'
export { FrequencyOptionRow } from './settings/pieces'
export { PROACTIVE_FREQUENCIES, type ProactiveSetting, parseProactiveSetting } from './settings/proactiveSetting'
export {
  openChatMemory,
  openCommandMarket,
  openConversationArchives,
  openConversationConstraint,
  openConversationMemory,
  openGreetingSettings,
} from './sheets'
