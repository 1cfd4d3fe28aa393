export { fetchDelistedChatPage, fetchDelistedChats, fetchMessagesAfter, fetchMessagesBefore } from './api'
export { delistedAgentName, delistedMatchesQuery, delistedPreviewText, unknownDelistedChat } from './delistedChat'
export { delistedMessage, isAgentDelistedError, isDelistedCode } from './delistedErrors'
export {
  findDelistedConversation,
  hasHiddenChatHistory,
  loadHiddenConversations,
  lookupConversation,
  openDelistedChat,
  probeDelistedConversation,
} from './lookUp'
export { type MergedConversation, mergeDelistedByTime } from './mergeByTime'
export type { DelistedMessage, MessageCursor } from './messages'
