import type { PhoneMessage } from './phone'

type Side = 'USER' | 'AGENT'

/**
 * A transfer of coins between two friends. It is part of the message with which they were sent, and says what has
 * become of them.
 */
export interface TransferCard extends NonNullable<PhoneMessage['card']> {
  type: 'TRANSFER'
  transferId: string
  amount: number
  remark: string
  transferStatus: 'WAITING' | 'ACCEPTED' | 'RETURNED' | 'EXPIRED'
  transferFromType: Side
  transferToType: Side
  /** When it was accepted, returned or cancelled. */
  endedAt?: number
}

export const transferCard = (transferId: string, from: Side, amount: number, remark: string): TransferCard => ({
  type: 'TRANSFER',
  transferId,
  amount,
  remark,
  transferStatus: 'WAITING',
  transferFromType: from,
  transferToType: from === 'USER' ? 'AGENT' : 'USER',
})

export const readTransferCard = ({ card }: PhoneMessage): TransferCard | undefined =>
  card?.type === 'TRANSFER' ? (card as TransferCard) : undefined
