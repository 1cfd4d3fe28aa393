import { ApiException, apiDelete, apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import {
  type RelationEdge,
  type RelationGraph,
  type RelationNode,
  readRelationGraph,
  readRelationNode,
} from './relationGraph'

async function askForGraph(fallback: string, call: ReturnType<typeof apiGet>): Promise<RelationGraph> {
  const graph = readRelationGraph(await raisingCall(fallback, call))
  if (!graph) throw new ApiException(fallback)
  return graph
}

export const fetchRelationGraph = (agentId: string): Promise<RelationGraph> =>
  askForGraph('关系图加载失败', apiGet(`/agent-relation/agent/${encodePathSegment(agentId)}`))

/** The agents that the user may link. */
export async function fetchSelectableAgents(): Promise<readonly RelationNode[]> {
  const fallback = '智能体列表加载失败'
  const data = await raisingCall(fallback, apiGet('/agent-relation/selectable'))
  if (!Array.isArray(data)) throw new ApiException(fallback)
  return readObjectList(data, readRelationNode)
}

/** Without an id it is a new one. */
export type RelationDraft = Omit<RelationEdge, 'id'> & { readonly id?: string }

/** Answers the graph as it is then. */
export function saveRelationEdge({ id, ...edge }: RelationDraft): Promise<RelationGraph> {
  const { fromAgentId, toAgentId, label, directed, colorIndex } = edge
  const body = { id: id || undefined, fromModelId: fromAgentId, toModelId: toAgentId, label, directed, colorIndex }
  return askForGraph('保存失败', apiPost('/agent-relation/edge', { body }))
}

export const deleteRelationEdge = (id: string): Promise<RelationGraph> =>
  askForGraph('删除失败', apiDelete(`/agent-relation/edge/${encodePathSegment(id)}`))
