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
  /** What the agent says about the gift. If it is missing, the usual text for this kind of gift is used. */
  readonly feedback?: string
  readonly at: number
  /** The message list of the conversation that was open, to recognize its gifts. */
  readonly messages?: unknown
}

/** All gifts from users to agents, oldest first. */
export const givenGifts = oneFor<World, GivenGift[]>(() => [])
