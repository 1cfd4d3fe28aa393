export { openAgentChat } from './openAgentChat'
export type { ChatModel } from './records/model'
export { startAgentCard } from './startAgentCard'
