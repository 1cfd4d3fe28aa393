import type { World } from '../../world/makeWorld'
import type { Person } from '../../world/records'
import type { GiftKind } from '../giftCatalogue'
import { oneFor } from '../oneFor'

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

/** What people have given to agents in one stand-in, the oldest first. */
export const givenGifts = oneFor<World, GivenGift[]>(() => [])
