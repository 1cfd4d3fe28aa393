import { later, router } from '@/core/router'
import type { ChatHistorySource } from './chatHistory'

export { agentChatHistory, microChatHistory } from './chatHistory'
export { DelistedMicroChatRow } from './DelistedMicroChatRow'
export { askWithExport } from './ExportFirstDialog'
export { exportChatRecords } from './exportChatRecords'
export { RecordList } from './RecordList'
export { RecordMessage, RecordNote } from './RecordMessage'

const ChatSearchPage = later(() => import('./ChatSearchPage'))

/** Opens the search in one chat. */
export const openChatSearch = (source: ChatHistorySource): void =>
  void router.pushPage(<ChatSearchPage source={source} />)
