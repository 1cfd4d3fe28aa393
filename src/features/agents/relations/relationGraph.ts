import { type JsonObject, readObjectList, readText } from '@/core/json'

/** An agent in the graph. */
export interface RelationNode {
  readonly agentId: string
  readonly agentName: string
  readonly avatarUrl: string
  /** False if only its author can see it. */
  readonly visible: boolean
}

/** What one agent is to another. */
export interface RelationEdge {
  readonly id: string
  readonly fromAgentId: string
  readonly toAgentId: string
  readonly label: string
  /** False if the relation applies in both directions. */
  readonly directed: boolean
  readonly colorIndex: number
}

export interface RelationGraph {
  readonly focusAgentId: string
  readonly nodes: readonly RelationNode[]
  readonly edges: readonly RelationEdge[]
  readonly editable: boolean
}

export const readRelationNode = (item: JsonObject): RelationNode => ({
  agentId: readText(item.modelId),
  agentName: readText(item.modelName, '未命名'),
  avatarUrl: readText(item.avatarUrl),
  visible: item.visible !== false,
})

const readEdge = (item: JsonObject): RelationEdge => ({
  id: readText(item.id),
  fromAgentId: readText(item.fromModelId),
  toAgentId: readText(item.toModelId),
  label: readText(item.label),
  directed: item.directed === true,
  colorIndex: typeof item.colorIndex === 'number' ? Math.trunc(item.colorIndex) : 0,
})

export const readRelationGraph = (object: JsonObject): RelationGraph => ({
  focusAgentId: readText(object.focusModelId),
  nodes: readObjectList(object.nodes, readRelationNode),
  edges: readObjectList(object.edges, readEdge),
  editable: object.editable === true,
})

export const RELATION_COLORS = ['#7c6bf5', '#e2445c', '#3fb894', '#ffa033', '#4a9be8', '#b86bd6'] as const

/** A stored index can be out of range. Then the nearest color is used. */
export const relationColor = (index: number): string =>
  RELATION_COLORS[Math.min(Math.max(index, 0), RELATION_COLORS.length - 1)] ?? RELATION_COLORS[0]
