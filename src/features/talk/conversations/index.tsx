/*
 * Gathers the parts of the conversations that can be imported from one place, and opens the chat
 * search. The search page has a dynamic import, so importing this module doesn't pull it in
 * statically.
 */
import { lazyScreen, router } from '@/core/router'
import type { ChatHistorySource } from './search/chatHistory'

export { DelistedMicroChatRow } from './delisted/DelistedMicroChatRow'
export { askWithExport } from './export/ExportFirstDialog'
export { exportChatRecords } from './export/exportChatRecords'
export { RecordList } from './records/RecordList'
export { RecordMessage, RecordNote } from './records/RecordMessage'
export { agentChatHistory, microChatHistory } from './search/chatHistory'

const ChatSearchPage = lazyScreen(() => import('./search/ChatSearchPage'))

export const openChatSearch = (source: ChatHistorySource): void =>
  void router.pushPage(<ChatSearchPage source={source} />)
