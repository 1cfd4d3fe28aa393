/*
 * Talks to the server about relations and turns its answers into the graph types. Loading, saving
 * and deleting all return a whole graph, so the caller can replace its old one and need not patch
 * single edges. Each request carries the message to use when it fails.
 */
import { apiDelete, apiGet, apiPost, askList, askObject, encodePathSegment } from '@/core/api'
import { readObjectList } from '@/core/json'
import {
  type RelationEdge,
  type RelationGraph,
  type RelationNode,
  readRelationGraph,
  readRelationNode,
} from './relationGraph'

export const fetchRelationGraph = async (agentId: string): Promise<RelationGraph> =>
  readRelationGraph(await askObject('关系图加载失败', apiGet(`/agent-relation/agent/${encodePathSegment(agentId)}`)))

/** The agents that the user can connect. */
export const fetchSelectableAgents = async (): Promise<readonly RelationNode[]> =>
  readObjectList(await askList('智能体列表加载失败', apiGet('/agent-relation/selectable')), readRelationNode)

/** A new relation has no id. */
export type RelationDraft = Omit<RelationEdge, 'id'> & { readonly id?: string }

/** Returns the new state of the graph. */
export async function saveRelationEdge({ id, ...edge }: RelationDraft): Promise<RelationGraph> {
  const { fromAgentId, toAgentId, label, directed, colorIndex } = edge
  // The server calls the two ends models, so the names are translated here. An empty id is turned
  // into undefined and so counts as a new relation, too.
  const body = { id: id || undefined, fromModelId: fromAgentId, toModelId: toAgentId, label, directed, colorIndex }
  return readRelationGraph(await askObject('保存失败', apiPost('/agent-relation/edge', { body })))
}

/**
 * The id is encoded, so a slash in it cannot change the path.
 */
export const deleteRelationEdge = async (id: string): Promise<RelationGraph> =>
  readRelationGraph(await askObject('删除失败', apiDelete(`/agent-relation/edge/${encodePathSegment(id)}`)))
