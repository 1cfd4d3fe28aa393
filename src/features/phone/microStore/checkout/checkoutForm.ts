import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { createRestoredWork } from '@/shared/restoredWork'
import { showSnack, showToast } from '@/ui/feedback'
import {
  isAgentParty,
  type MicroAddress,
  type MicroCheckoutOptions,
  type MicroCheckoutRequest,
  type MicroParty,
  type MicroPaymentChoice,
  type ParcelWords,
} from '../records/checkout'
import type { CheckoutOffer, PaymentOffer } from './checkout'

export type Who = 'self' | 'friend'

/** The payer's part, which both forms have. */
export interface PayerFields {
  readonly payMode: Who
  readonly payerFriendId: string
  readonly paymentMessage: string
}

export interface CheckoutFields extends PayerFields, ParcelWords {
  readonly receiveMode: Who
  readonly recipientFriendId: string
}

/** Text fields that are required for a delivery. */
export type WrittenField = 'receiverName' | 'receiverPhone' | 'shippingAddress'

export const PAYMENT_MESSAGES = [
  '这个我看上了，你帮我买一下呗',
  '想把这份礼物送给TA，可以替我付款吗？',
  '今天就想要这个，拜托你啦',
  '先帮我买下嘛，下次好好补偿你',
] as const

/** Undefined if a friend is selected, but there is no friend with this id. */
const partyOf = ({ self, friends }: MicroCheckoutOptions, who: Who, friendId: string): MicroParty | undefined =>
  who === 'self' ? self : friends.find(({ id }) => id === friendId)

function firstPayer({ friends }: MicroCheckoutOptions, filled: MicroPaymentChoice | undefined): PayerFields {
  const isFriend = filled !== undefined && isAgentParty(filled.payer)
  return {
    payMode: isFriend ? 'friend' : 'self',
    payerFriendId: (isFriend ? filled.payer.id : friends[0]?.id) ?? '',
    paymentMessage: filled?.paymentMessage || PAYMENT_MESSAGES[0],
  }
}

type Receiver = Pick<MicroParty, 'id' | 'partyType'>

/** Every agent who pays or receives something replies once, even if they do both. */
const countReplies = (payer: MicroParty | undefined, recipient: Receiver | undefined): number =>
  payer && recipient ? new Set([payer, recipient].filter(isAgentParty).map(({ id }) => id)).size : 0

/** Returns the reason why this payer can't pay. */
function refusePayer(payer: MicroParty | undefined, price: number, balance: number): string | undefined {
  if (!payer) return '请选择代付的智能体好友'
  if (!isAgentParty(payer) && balance < price) return `微聊虚拟币不足，还差 ${price - balance}`
}

const messageFor = (payer: MicroParty, { paymentMessage }: PayerFields) =>
  isAgentParty(payer) ? paymentMessage.trim() : ''

/** Agents have no postal address, but the service requires one for every order. */
const parcelFor = ({ displayName, phoneNumber }: MicroParty) => ({
  receiverName: displayName,
  receiverPhone: phoneNumber,
  shippingAddress: `送到${displayName}身边`,
})

const addressIn = ({ receiverName, receiverPhone, shippingAddress }: Omit<ParcelWords, 'buyerNote'>) => ({
  receiverName,
  receiverPhone,
  shippingAddress,
})

/** Lets the user discard what was filled in at an earlier visit. `clear` then empties the form. */
const restoredFrom = (giveUp: (() => void) | undefined, clear: () => void) =>
  createRestoredWork(
    giveUp &&
      (() => {
        giveUp()
        clear()
      }),
  )

const withoutSpaces = (text: string) => text.replace(/\s/g, '')

/** The form of a purchase. Calls `done` with the user's choices when the form is complete. */
export function createCheckoutForm(offer: CheckoutOffer, done: (request: MicroCheckoutRequest) => void) {
  const { products, pieces, options, addresses, balance, filled, giveUp } = offer
  const address = addresses.find(({ isDefault }) => isDefault) ?? addresses[0]
  const isFriends = options.friends.some(({ phoneNumber }) => phoneNumber && phoneNumber === address?.receiverPhone)
  /**
   * An address that was saved with a gift has the friend's name and number, which mustn't be suggested for the user.
   */
  const receiver = isFriends ? undefined : address
  const fieldsOf = (filled: MicroCheckoutRequest | undefined): CheckoutFields => {
    const isGift = filled ? isAgentParty(filled.recipient) : offer.isGift
    return {
      ...firstPayer(options, filled),
      receiveMode: isGift ? 'friend' : 'self',
      recipientFriendId: (filled && isGift ? filled.recipient.id : options.friends[0]?.id) ?? '',
      receiverName: (!isGift && filled?.receiverName) || (receiver?.receiverName ?? options.self.displayName),
      receiverPhone: (!isGift && filled?.receiverPhone) || (receiver?.receiverPhone ?? options.self.phoneNumber),
      shippingAddress: (!isGift && filled?.shippingAddress) || (address?.shippingAddress ?? ''),
      buyerNote: filled?.buyerNote ?? '',
    }
  }
  const state = stateHolder(fieldsOf(filled))
  // the user has just chosen to buy a gift, even if the restored form says otherwise
  if (giveUp && offer.isGift) state.patch({ receiveMode: 'friend' })
  const restored = restoredFrom(giveUp, () => state.set(fieldsOf(undefined)))

  const countOf = (productId: string) => pieces.get(productId) ?? 1
  const count = products.reduce((sum, { id }) => sum + countOf(id), 0)
  const total = products.reduce((sum, { id, priceCoins }) => sum + priceCoins * countOf(id), 0)

  const payerOf = ({ payMode, payerFriendId }: CheckoutFields) => partyOf(options, payMode, payerFriendId)
  const recipientOf = ({ receiveMode, recipientFriendId }: CheckoutFields) =>
    partyOf(options, receiveMode, recipientFriendId)

  function findFault(fields: CheckoutFields): { text: string; field?: WrittenField } | undefined {
    const payer = payerOf(fields)
    const refusal = refusePayer(payer, total, balance)
    if (payer && !recipientOf(fields)) return { text: '请选择收货对象' }
    if (refusal) return { text: refusal }
    if (fields.receiveMode === 'friend') return undefined
    if (!fields.receiverName.trim()) return { text: '请填写收货人', field: 'receiverName' }
    if (!/^\d{11}$/.test(withoutSpaces(fields.receiverPhone)))
      return { text: '请输入11位收货手机号', field: 'receiverPhone' }
    if (fields.shippingAddress.trim().length < 5) return { text: '请填写完整收货地址', field: 'shippingAddress' }
  }

  function requestOf(fields: CheckoutFields): MicroCheckoutRequest | undefined {
    const [payer, recipient] = [payerOf(fields), recipientOf(fields)]
    if (!payer || !recipient) return undefined
    return {
      payer,
      recipient,
      ...(isAgentParty(recipient)
        ? parcelFor(recipient)
        : {
            receiverName: fields.receiverName.trim(),
            receiverPhone: withoutSpaces(fields.receiverPhone),
            shippingAddress: fields.shippingAddress.trim(),
          }),
      buyerNote: fields.buyerNote.trim(),
      paymentMessage: messageFor(payer, fields),
    }
  }

  function write(change: Partial<CheckoutFields>) {
    state.patch(change)
    const request = requestOf(state.get())
    if (request) offer.keep(request)
  }

  return {
    state: state as Watchable<CheckoutFields>,
    count,
    total,
    write,
    restored,
    /** If this replaces an address that the user has typed, they can put it back. */
    takeAddress(address: MicroAddress, page: Pick<Page, 'onClose'>) {
      const typed = addressIn(state.get())
      write(addressIn(address))
      const isSaved = addresses.some(({ shippingAddress }) => shippingAddress === typed.shippingAddress)
      if (isSaved || !typed.shippingAddress.trim()) return
      showSnack('你写的内容已被替换', { seconds: 8, action: { label: '放回', onTap: () => write(typed) }, page })
    },
    replies: (fields: CheckoutFields) => countReplies(payerOf(fields), recipientOf(fields)) * count,

    /** Returns the field that the user has to correct. */
    submit(): WrittenField | undefined {
      const fields = state.get()
      const request = requestOf(fields)
      const fault = findFault(fields)
      if (fault) showToast(fault.text)
      if (fault || !request) return fault?.field
      done(request)
    },
  }
}

/** The form for paying an open order, where only the payer can be chosen. */
export function createPaymentForm(offer: PaymentOffer, done: (choice: MicroPaymentChoice) => void) {
  const { order, options, balance, filled, giveUp } = offer
  const state = stateHolder<PayerFields>(firstPayer(options, filled))
  const restored = restoredFrom(giveUp, () => state.set(firstPayer(options, undefined)))
  const payerOf = ({ payMode, payerFriendId }: PayerFields) => partyOf(options, payMode, payerFriendId)
  const recipient = { id: order.recipientId, partyType: order.recipientType }
  return {
    state: state as Watchable<PayerFields>,
    restored,
    write(change: Partial<PayerFields>) {
      state.patch(change)
      const fields = state.get()
      const payer = payerOf(fields)
      if (payer) offer.keep({ payer, paymentMessage: messageFor(payer, fields) })
    },
    replies: (fields: PayerFields) => countReplies(payerOf(fields), recipient),

    submit() {
      const fields = state.get()
      const payer = payerOf(fields)
      const refusal = refusePayer(payer, order.priceCoins, balance)
      if (refusal || !payer) return showToast(refusal ?? '')
      done({ payer, paymentMessage: messageFor(payer, fields) })
    },
  }
}
