export {
  type AgentCard,
  adjustCommentCount,
  adjustLikeCount,
  parseAgentCard,
  readAgentName,
  readTagNames,
} from './agentCard'
export {
  type AgentDetail,
  type AgentReviewState,
  agentDetails,
  isAgentLiked,
  NO_AGENT,
  parseAgentDetail,
} from './agentDetail'
export { agentLikes, toggleAgentLike } from './agentLikes'
export { announceSavedAgent, savedAgent } from './agentSaved'
export { fetchAgentInfo, fetchRandomAgents, playAgentCard, sendRecommendationEvent } from './api'
export { chatWithAgent, ensureAgentChattable, openAgentChat } from './openAgentChat'
export { openAgentEntry, openLiveRoom } from './openAgentEntry'
export { fetchMyAgents, type MyAgentSummary, type OwnAgentReview, ownAgents } from './ownAgents'
export {
  extractItemList,
  RECOMMENDATIONS_PER_PAGE,
  type RecommendationQuery,
  recommendationSort,
} from './recommendations'
export { startAgentCard } from './startAgentCard'
