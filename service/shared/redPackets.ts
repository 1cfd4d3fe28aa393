import type { Service } from '../server'
import type { Agent, RedPacket } from '../world/records'

export const coinsLeftIn = ({ amount, grabs }: RedPacket): number =>
  amount - grabs.reduce((sum, grab) => sum + grab.amount, 0)

/** Ends an agent's red packet, and returns the remaining coins to the author. */
export function endRedPacket(
  { state }: Pick<Service, 'state'>,
  { authorId, redPacket }: Agent,
  status: 'EXPIRED' | 'REFUNDED',
): number {
  if (redPacket?.status !== 'ACTIVE') return 0
  redPacket.status = status
  const left = coinsLeftIn(redPacket)
  state.people.get(authorId)?.purse.book('copper', left, '红包退回')
  return left
}
