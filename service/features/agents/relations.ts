/*
 * Lets authors link their own agents and shows the resulting graph. The edges live in one map by
 * id, taken from the state. Reading walks the map from one agent; saving and deleting first check
 * through mustOwn that both ends belong to the user, and then answer with the graph as it is
 * afterwards.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { type Relation, relationsIn } from '../../shared/relations'
import type { Agent, Person } from '../../world/records'

export default function addRelations({ get, post, delete: remove, state }: Service) {
  const edges = relationsIn(state)

  const describe = (agent: Agent) => ({
    modelId: agent.id,
    modelName: agent.name,
    avatarUrl: agent.avatarUrl,
    visible: agent.status === undefined,
  })
  const agentsOf = (authorId: string) => [...state.agents.values()].filter((agent) => agent.authorId === authorId)

  /** All agents that are linked with this one, directly or through others. */
  const graphOf = (focusId: string, user: Person) => {
    // With the edges A–B and B–C and the focus A, visiting A adds B, and visiting B adds C. A set
    // takes no id twice, so circles end too.
    const ids = new Set([focusId])
    // the loop also visits ids that are added meanwhile
    for (const id of ids)
      for (const { fromModelId, toModelId } of edges.values())
        if (fromModelId === id || toModelId === id) ids.add(fromModelId).add(toModelId)
    // One end is enough to pick the edges, because the walk takes in both ends or neither. Ids
    // without an agent give no node.
    return {
      focusModelId: focusId,
      nodes: [...ids].flatMap((id) => state.agents.get(id) ?? []).map(describe),
      edges: [...edges.values()].filter(({ fromModelId }) => ids.has(fromModelId)),
      editable: state.agents.get(focusId)?.authorId === user.id,
    }
  }
  const mustOwn = (user: Person, { fromModelId, toModelId }: Pick<Relation, 'fromModelId' | 'toModelId'>) => {
    const own = new Set(agentsOf(user.id).map(({ id }) => id))
    if (!own.has(fromModelId) || !own.has(toModelId)) throw refuse(403, '只能关联自己的智能体')
  }

  get('/agent-relation/agent/:id', ({ user, params }) => {
    return graphOf(state.agentFor(user.id, params.id).id, user)
  })

  get('/agent-relation/selectable', ({ user }) => agentsOf(user.id).map(describe))

  const edge = {
    id: 'id?',
    fromModelId: 'id',
    toModelId: 'id',
    label: 'text',
    directed: 'bool',
    colorIndex: 'int',
  } as const
  post('/agent-relation/edge', { body: edge }, ({ user, body: { id = state.nextId(), ...sent } }) => {
    mustOwn(user, sent)
    // The stored edge is checked as well; otherwise sending its id with two own agents would
    // overwrite somebody else's link.
    mustOwn(user, edges.get(id) ?? sent)
    edges.set(id, { id, ...sent })
    return graphOf(sent.fromModelId, user)
  })

  remove('/agent-relation/edge/:id', ({ user, params }) => {
    const known = edges.get(params.id ?? '')
    if (!known) throw refuse(404, '这条关系已经不在了')
    mustOwn(user, known)
    edges.delete(known.id)
    // Walked from one end, so agents that hung on the deleted edge alone are no longer in the
    // answer.
    return graphOf(known.fromModelId, user)
  })
}
