export { type AgentCard, adjustLikeCount, parseAgentCard, parseCardColor, readTagNames, requireText } from './agentCard'
export {
  type AgentDetail,
  type AgentReviewState,
  agentDetails,
  authorLabel,
  fetchAgentDetail,
  fetchModelInfo,
  NO_AGENT,
  parseAgentDetail,
} from './agentDetail'
export { agentLikes, toggleAgentLike, voteAgent } from './agentLikes'
export { feedRefreshCounter } from './feedRefresh'
export { chatWithAgent, ensureAgentChattable, openAgentChat } from './openAgentChat'
export { openAgentEntry, openLiveRoom } from './openAgentEntry'
export { fetchMyAgents, type MyAgentSummary, type OwnAgentReview, ownAgents, readOwnAgentReview } from './ownAgents'
export {
  extractItemList,
  fetchRandomAgents,
  isPersonalizedRecommendationEnabled,
  RECOMMENDATIONS_PER_PAGE,
  type RecommendationPage,
  type RecommendationQuery,
  recommendationSort,
  sendRecommendationEvent,
} from './recommendations'
export { type CardStart, startAgentCard } from './startAgentCard'
