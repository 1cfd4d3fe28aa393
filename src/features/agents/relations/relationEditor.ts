import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { createRepeatable, failUnclear, isRefusal } from '@/shared/outbox'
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

/** The relations of one of the user's agents. */
export function createRelationEditor(agentId: string) {
  const state = stateHolder(FIRST)
  const changes = createRepeatable<RelationGraph>()

  /** A new relation without a clear answer. It gets its id when it was found in the graph. */
  let sent: { readonly draft: RelationDraft; readonly id?: string } | undefined

  const shownIds = () => new Set(state.get().graph?.edges.map(({ id }) => id))

  /**
   * After a lost answer, users may change the text and save again. If the first relation was created, it is changed
   * instead of adding a second one. If it has already appeared in the list, the next one counts as new.
   */
  async function findSent({ fromAgentId, toAgentId }: RelationDraft): Promise<string | undefined> {
    const last = sent
    if (last?.draft.fromAgentId !== fromAgentId || last.draft.toAgentId !== toAgentId) return undefined
    const { edges } = await fetchRelationGraph(agentId).catch(failUnclear)
    const shown = shownIds()
    const isSent = (edge: RelationEdge) => (last.id ? edge.id === last.id : saysTheSame(edge, last.draft))
    const id = edges.find((edge) => !shown.has(edge.id) && isSent(edge))?.id
    if (id) sent = { ...last, id }
    return id
  }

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

  async function change(
    key: string,
    send: () => Promise<RelationGraph>,
    done: string,
    isMade: (graph: RelationGraph) => boolean,
  ): Promise<boolean> {
    if (state.get().busy) return false
    state.patch({ busy: true })
    try {
      const graph = await changes.run(key, send, async () => {
        const now = await fetchRelationGraph(agentId)
        return isMade(now) && now
      })
      await takeGraph(graph)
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

  return {
    state: state as Watchable<EditorState>,
    load,
    async save(draft: RelationDraft) {
      const known = shownIds()
      const isSaved = (edge: RelationEdge) =>
        (draft.id ? edge.id === draft.id : !known.has(edge.id)) && saysTheSame(edge, draft)
      const send = async () => {
        const id = draft.id ?? (await findSent(draft))
        if (!id) sent = { draft }
        return saveRelationEdge({ ...draft, id })
      }
      const isDone = await change(JSON.stringify(draft), send, '已保存', ({ edges }) => edges.some(isSaved))
      if (isDone) sent = undefined
      return isDone
    },
    remove: ({ id }: Pick<RelationEdge, 'id'>) =>
      change(
        id,
        () => deleteRelationEdge(id),
        '已删除',
        ({ edges }) => !edges.some((edge) => edge.id === id),
      ),
    nameOf(id: string): string {
      const { graph, selectable } = state.get()
      const known = [...(graph?.nodes ?? []), ...selectable].find((node) => node.agentId === id)
      return known?.agentName ?? '已删除'
    },
  }
}

export type RelationEditor = ReturnType<typeof createRelationEditor>
