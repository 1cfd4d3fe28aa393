import { type Tie, tieOf } from '../words/ties'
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

/** How authors link their agents with one another, by the relation's id. */
export const relationsIn = oneFor<World, Map<string, Relation>>(
  (world) =>
    new Map(
      SAMPLES.map((sample) => {
        const id = world.nextId()
        return [id, { id, ...sample }]
      }),
    ),
)

/** Those whom an agent is linked with, and what it says of them; of one that isn't public, only its author hears. */
export const relativesOf = (world: World, user: Person, agent: Agent): { other: Agent; tie: Tie }[] =>
  [...relationsIn(world).values()].flatMap(({ fromModelId, toModelId, label }) => {
    const isFirst = fromModelId === agent.id
    if (!isFirst && toModelId !== agent.id) return []
    const other = world.agents.get(isFirst ? toModelId : fromModelId)
    if (!other || (other.status && other.authorId !== user.id)) return []
    return { other, tie: tieOf(other.name, label, isFirst) }
  })

export const tiesFor = (world: World, user: Person, agent: Agent): Tie[] =>
  relativesOf(world, user, agent).map(({ tie }) => tie)
