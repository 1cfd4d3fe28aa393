import type { World } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'
import { oneFor } from './oneFor'

/** The label says what the second agent is to the first one: "师父". */
export interface Relation {
  readonly id: string
  readonly fromModelId: string
  readonly toModelId: string
  readonly label: string
  readonly directed: boolean
  readonly colorIndex: number
}

const SAMPLES: readonly Omit<Relation, 'id'>[] = [
  { fromModelId: '10001', toModelId: '10013', label: '旧友', directed: false, colorIndex: 0 },
  { fromModelId: '10001', toModelId: '10025', label: '老主顾', directed: true, colorIndex: 2 },
  { fromModelId: '10013', toModelId: '10025', label: '表姐弟', directed: false, colorIndex: 1 },
]

/** The relations that authors have defined between their agents, by id. */
export const relationsIn = oneFor<World, Map<string, Relation>>(
  (world) =>
    new Map(
      SAMPLES.map((sample) => {
        const id = world.nextId()
        return [id, { id, ...sample }]
      }),
    ),
)

/** An agent that is linked with another one. */
export interface Relative {
  readonly agent: Agent
  /** What it is to the other agent, if the label says so: "师父". */
  readonly role: string
  /** The relation in the other agent's words: "江烬是我的师父。" */
  readonly text: string
}

/** Returns the agents that are linked with this one. Those that aren't public are only visible to their author. */
export const relativesOf = (world: World, user: Person, agent: Agent): Relative[] =>
  [...relationsIn(world).values()].flatMap(({ fromModelId, toModelId, label, directed }) => {
    const isFirst = fromModelId === agent.id
    if (!isFirst && toModelId !== agent.id) return []
    const other = world.agents.get(isFirst ? toModelId : fromModelId)
    if (!other || (other.status && other.authorId !== user.id)) return []
    const { name } = other
    const text = !directed ? `我和${name}是${label}。` : isFirst ? `${name}是我的${label}。` : `我是${name}的${label}。`
    return { agent: other, role: directed && !isFirst ? '' : label, text: label ? text : `我认识${name}。` }
  })
