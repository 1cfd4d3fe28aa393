import type { World } from '../world/makeWorld'
import type { Person } from '../world/records'
import type { GiftKind } from './giftCatalogue'

export interface GivenGift {
  readonly id: string
  readonly user: Person
  readonly agentId: string
  readonly kind: GiftKind
  readonly message: string
  /** What the agent says to it; without it what everybody says to this kind. */
  readonly feedback?: string
  readonly at: number
  /** Those of the conversation that was open. */
  readonly messages?: unknown
}

const worlds = new WeakMap<World, GivenGift[]>()

/** What people have given to agents in one stand-in, the oldest first. */
export function givenGifts(world: World): GivenGift[] {
  const gifts = worlds.get(world) ?? []
  worlds.set(world, gifts)
  return gifts
}
