import { fieldsOf } from '@/core/fields'
import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readRawText } from '@/core/json'
import { isCode } from './product'

/** Who pays or receives: the user, or one of their agent friends. */
export interface MicroParty {
  /** The agent's id if the party is an agent. */
  readonly id: string
  readonly partyType: string
  readonly displayName: string
  readonly avatarUrl: string
  readonly phoneNumber: string
}

export interface MicroCheckoutOptions {
  readonly self: MicroParty
  readonly friends: readonly MicroParty[]
  /** What an agent's reply to the purchase costs. */
  readonly energyPerAgentReply: number
}

export interface MicroAddress {
  readonly id: string
  readonly receiverName: string
  readonly receiverPhone: string
  readonly shippingAddress: string
  readonly isDefault: boolean
}

/** Who pays for an open order. */
export interface MicroPaymentChoice {
  readonly payer: MicroParty
  /** The message to the agent who is asked to pay; empty if the user pays. */
  readonly paymentMessage: string
}

/** Receiver, address and note of an order. */
export interface ParcelWords {
  readonly receiverName: string
  readonly receiverPhone: string
  readonly shippingAddress: string
  readonly buyerNote: string
}

export interface MicroCheckoutRequest extends MicroPaymentChoice, ParcelWords {
  readonly recipient: MicroParty
}

export function readParty(item: JsonObject): MicroParty {
  const of = fieldsOf(item)
  return {
    id: readRawText(item.id),
    partyType: readRawText(of('partyType'), 'USER'),
    displayName: readRawText(of('displayName'), '微聊好友'),
    avatarUrl: readRawText(of('avatarUrl')),
    phoneNumber: readRawText(of('phoneNumber')),
  }
}

export const isAgentParty = ({ partyType }: Pick<MicroParty, 'partyType'>): boolean => isCode(partyType, 'AGENT')

export const readCheckoutOptions = (data: JsonObject): MicroCheckoutOptions => ({
  self: readParty(asJsonObject(data.self) ?? {}),
  friends: readObjectList(data.friends, readParty),
  energyPerAgentReply: readInt(fieldsOf(data)('energyPerAgentReply'), 2),
})

export function readAddress(item: JsonObject): MicroAddress {
  const of = fieldsOf(item)
  return {
    id: readRawText(item.id),
    receiverName: readRawText(of('receiverName')),
    receiverPhone: readRawText(of('receiverPhone')),
    shippingAddress: readRawText(of('shippingAddress')),
    isDefault: readBool(of('isDefault'), 'trimmed'),
  }
}

/** Compares only address and phone number: a different name isn't a new address. */
export const matchesAddress = (saved: MicroAddress, request: MicroCheckoutRequest): boolean =>
  saved.shippingAddress === request.shippingAddress.trim() && saved.receiverPhone === request.receiverPhone.trim()

/** From this version on, the service supports agents as payers, gifts and addresses. */
export const CHECKOUT_VERSION = 3

const bodyHead = (payer: MicroParty, requestId: string) => ({
  requestId,
  checkoutVersion: CHECKOUT_VERSION,
  payerType: payer.partyType,
  payerId: payer.id,
})

export const paymentBody = ({ payer, paymentMessage }: MicroPaymentChoice, requestId: string) => ({
  ...bodyHead(payer, requestId),
  paymentMessage,
})

export const checkoutBody = (request: MicroCheckoutRequest, requestId: string) => ({
  ...bodyHead(request.payer, requestId),
  recipientType: request.recipient.partyType,
  recipientId: request.recipient.id,
  receiverName: request.receiverName,
  receiverPhone: request.receiverPhone,
  shippingAddress: request.shippingAddress,
  buyerNote: request.buyerNote,
  paymentMessage: request.paymentMessage,
})

/** Quantities by product id, in the order of the products. */
export type Pieces = ReadonlyMap<string, number>
