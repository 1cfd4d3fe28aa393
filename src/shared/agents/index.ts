export { type AgentCard, adjustLikeCount, parseAgentCard, parseCardColor, readTagNames, requireText } from './agentCard'
export { feedRefreshCounter } from './feedRefresh'
export { openAgentEntry, openLiveRoom } from './openAgentEntry'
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
