export { AgentCardDetailPanel } from './panel/AgentCardDetailPanel'
