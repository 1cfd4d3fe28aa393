import { apiErrorTextOr } from '@/core/api'
import { holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { isGone } from '@/core/refusals'
import { createRepeatable, isRefusal, setSurely } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import {
  deleteRelationEdge,
  fetchRelationGraph,
  fetchSelectableAgents,
  type RelationDraft,
  saveRelationEdge,
} from './api'
import type { RelationEdge, RelationGraph, RelationNode } from './relationGraph'

interface EditorState {
  readonly graph: RelationGraph | undefined
  /** The agents that can be connected. */
  readonly selectable: readonly RelationNode[]
  readonly loading: boolean
  readonly errorText: string | undefined
  /** A relation is being saved or removed. */
  readonly busy: boolean
}

const FIRST: EditorState = { graph: undefined, selectable: [], loading: true, errorText: undefined, busy: false }

const saysTheSame = (edge: RelationEdge, draft: RelationDraft) =>
  (['fromAgentId', 'toAgentId', 'label', 'directed', 'colorIndex'] as const).every((key) => edge[key] === draft[key])

interface NewRelation {
  readonly id?: string
  readonly graph: RelationGraph
}

/** The relations of one of the user's agents. */
export function createRelationEditor(agentId: string) {
  const state = stateHolder(FIRST)
  /** One for each pair of agents: a relation of another pair is always a new one. */
  const additions = holderFamily((_pair: string) => createRepeatable<NewRelation>())
  /** The relation of a lost request that is being changed instead of adding a second one. */
  let changing: string | undefined

  async function load() {
    state.patch({ loading: true, errorText: undefined })
    try {
      const [graph, selectable] = await Promise.all([fetchRelationGraph(agentId), fetchSelectableAgents()])
      state.patch({ graph, selectable })
    } catch (error) {
      state.patch({ errorText: apiErrorTextOr(error, '加载失败') })
    }
    state.patch({ loading: false })
  }
  void load()

  /** If the changed relation starts at another agent, the answer contains that agent's relations. */
  async function takeGraph(answer: RelationGraph) {
    const isOwn = answer.focusAgentId === agentId
    const graph = isOwn ? answer : await fetchRelationGraph(agentId).catch(() => ({ ...answer, focusAgentId: agentId }))
    state.patch({ graph })
  }

  async function change(send: () => Promise<RelationGraph>, done: string): Promise<boolean> {
    if (state.get().busy) return false
    state.patch({ busy: true })
    try {
      await takeGraph(await send())
      showSnack(done, { seconds: 1 })
      return true
    } catch (error) {
      tellFailure(error, '操作失败，请重试', (text) => showSnack(text, { error: true }))
      // the relation or its agents may no longer exist
      if (isRefusal(error)) await load()
      return false
    } finally {
      state.patch({ busy: false })
    }
  }

  async function add(draft: RelationDraft): Promise<RelationGraph> {
    const addition = additions.of(`${draft.fromAgentId} ${draft.toAgentId}`)
    const known = new Set(state.get().graph?.edges.map(({ id }) => id))
    const change = async ({ id = '' }: NewRelation) => {
      // if the last one has appeared in the list before it was found here, this one is new
      if (id !== changing && known.has(id)) return undefined
      changing = id
      return { graph: await saveRelationEdge({ ...draft, id }) }
    }
    const send = async () => ({ graph: await saveRelationEdge(draft) })
    const look = async () => {
      const graph = await fetchRelationGraph(agentId)
      const made = graph.edges.find((edge) => !known.has(edge.id) && saysTheSame(edge, draft))
      return made && { id: made.id, graph }
    }
    return (await addition.save(JSON.stringify(draft), change, send, look)).graph
  }

  return {
    state: state as Watchable<EditorState>,
    load,
    save: (draft: RelationDraft) =>
      change(() => (draft.id ? setSurely(() => saveRelationEdge(draft)) : add(draft)), '已保存'),
    remove({ id }: Pick<RelationEdge, 'id'>) {
      const send = () =>
        deleteRelationEdge(id).catch((error) => {
          if (isGone(error)) return fetchRelationGraph(agentId)
          throw error
        })
      return change(() => setSurely(send), '已删除')
    },
    nameOf(id: string): string {
      const { graph, selectable } = state.get()
      const known = [...(graph?.nodes ?? []), ...selectable].find((node) => node.agentId === id)
      return known?.agentName ?? '已删除'
    },
  }
}

export type RelationEditor = ReturnType<typeof createRelationEditor>
