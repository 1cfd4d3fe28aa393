export { fetchLiveCard } from './api'
export { type LiveRoomSettings, readLiveRoomSettings } from './live/liveCard'
export { AgentCardDetailPanel } from './panel/AgentCardDetailPanel'
