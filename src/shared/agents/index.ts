export {
  type AgentCard,
  adjustLikeCount,
  parseAgentCard,
  parseCardColor,
  readAgentName,
  readTagNames,
} from './agentCard'
export {
  type AgentDetail,
  type AgentReviewState,
  agentDetails,
  authorLabel,
  fetchAgentDetail,
  isAgentLiked,
  NO_AGENT,
  parseAgentDetail,
} from './agentDetail'
export { agentLikes, toggleAgentLike } from './agentLikes'
export { announceSavedAgent } from './agentSaved'
export { fetchModelInfo, fetchRandomAgents, playAgentCard, sendRecommendationEvent, voteAgent } from './api'
export { feedRefreshCounter } from './feedRefresh'
export { chatWithAgent, ensureAgentChattable, openAgentChat } from './openAgentChat'
export { openAgentEntry, openLiveRoom } from './openAgentEntry'
export { fetchMyAgents, type MyAgentSummary, type OwnAgentReview, ownAgents, readOwnAgentReview } from './ownAgents'
export {
  extractItemList,
  isPersonalizedRecommendationEnabled,
  RECOMMENDATIONS_PER_PAGE,
  type RecommendationPage,
  type RecommendationQuery,
  recommendationSort,
} from './recommendations'
export { type CardStart, startAgentCard } from './startAgentCard'
