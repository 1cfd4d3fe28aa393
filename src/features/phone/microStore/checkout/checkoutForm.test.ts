/*
 * Exercises the checkout and payment forms without rendering them: a test writes fields, submits,
 * and then reads the form's state, the toast or snack slot, or the calls of a mock callback. A
 * submit ends either in a toast with the problem or in a call of `done` with the finished choices.
 * Several tests pass what one form handed to `done` or `keep` to a second form as `filled`, which
 * is how a reopened form gets its content back. The slots are shared by the tests in this module,
 * so leftovers have to be cleared.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { snackSlot, toastSlot } from '@/ui/feedback/slots'
import { readAddress, readParty } from '../records/checkout'
import { readOrder } from '../records/order'
import { readProduct } from '../records/product'
import type { CheckoutOffer } from './checkout'
import { createCheckoutForm, createPaymentForm } from './checkoutForm'

const self = readParty({ id: '1', displayName: '晚风', phoneNumber: '13800000001' })
/**
 * The ids have two digits, so that the phone number comes to 11 digits: 129000000 and 71 give
 * 12900000071.
 */
const friend = (id: string, displayName: string) =>
  readParty({ id, partyType: 'agent', displayName, phoneNumber: `129000000${id}` })
const [shen, man] = [friend('71', '沈砚'), friend('72', '小满')]
const options = { self, friends: [shen, man], energyPerAgentReply: 2 }
const lamp = readProduct({ id: 'lamp', priceCoins: 100 })
const HOME = '海棠路七号'

const told = () => toastSlot.get()?.text
// Without this, `told` could return the toast of an earlier test, and a submit that shows nothing
// would go unnoticed.
beforeEach(() => toastSlot.clear())

/**
 * The default offer can be paid by the user, as one lamp costs 100 and the balance is 500, but it
 * has no address. A test that needs a successful delivery to the user therefore has to write one.
 */
function fill(change: Partial<CheckoutOffer> = {}) {
  const done = vi.fn()
  const offer = {
    products: [lamp],
    pieces: new Map(),
    options,
    addresses: [],
    balance: 500,
    isGift: false,
    filled: undefined,
    giveUp: undefined,
    keep: () => {},
  }
  return { done, form: createCheckoutForm({ ...offer, ...change }, done) }
}

test('the form shows one problem at a time until everything is filled in', () => {
  const { done, form } = fill({ balance: 99 })
  // Changes add up from call to call, so each step corrects the previous problem and adds the next
  // one.
  const say = (change: Parameters<typeof form.write>[0]) => {
    form.write(change)
    form.submit()
    return told()
  }
  // The lamp costs 100 and the balance is 99, so 1 is missing. Once a friend pays, the balance no
  // longer counts and the delivery fields are checked in order: a blank name, a number with 10
  // digits, then an address that has 4 characters after trimming, where 5 are needed.
  expect([
    say({}),
    say({ payMode: 'friend', receiverName: ' ' }),
    say({ receiverName: '晚风', receiverPhone: '138 0000 000' }),
    say({ receiverPhone: '138 0000 0001', shippingAddress: ' 海棠路七 ' }),
  ]).toEqual(['微聊虚拟币不足，还差 1', '请填写收货人', '请输入11位收货手机号', '请填写完整收货地址'])
  say({ shippingAddress: ` ${HOME} ` })
  // A single call also proves that none of the four faulty submits reached `done`. Spaces are gone
  // from the number and from both ends of the address.
  expect(done.mock.calls).toMatchObject([
    [{ payer: shen, recipient: self, receiverPhone: '13800000001', shippingAddress: HOME }],
  ])
})

test('an address that the user has typed can be put back after a tap on a saved one', () => {
  const [home, work] = [HOME, '临水街二号'].map((shippingAddress) =>
    readAddress({ receiverName: '晚风', receiverPhone: '13800000001', shippingAddress }),
  )
  if (!home || !work) throw new Error('no addresses')
  const { form } = fill({ addresses: [home, work] })
  const page = { onClose: () => () => {} }
  const shown = () => form.state.get().shippingAddress
  snackSlot.clear()
  // The address being replaced is itself a saved one, so nothing the user typed is lost and no
  // snack appears.
  form.takeAddress(work, page)
  expect([shown(), snackSlot.get()]).toEqual([work.shippingAddress, undefined])
  form.write({ shippingAddress: '文昌北路九号' })
  form.takeAddress(home, page)
  expect(shown()).toBe(HOME)
  // The snack's action writes back the name, number and address as they were just before the tap.
  snackSlot.get()?.action?.onTap()
  expect(shown()).toBe('文昌北路九号')
})

test('without friends, the user can neither ask a friend to pay nor send one the product', () => {
  const { form } = fill({ options: { ...options, friends: [] } })
  form.write({ payMode: 'friend' })
  form.submit()
  expect(told()).toBe('请选择代付的智能体好友')
  // A missing payer is reported before a missing recipient, so the user has to pay again before
  // the second message can appear.
  form.write({ payMode: 'self' })
  form.write({ receiveMode: 'friend' })
  form.submit()
  expect([told(), form.state.get().receiverName]).toEqual(['请选择收货对象', '晚风'])
})

test("a gift for an agent needs no address, and the next form contains the user's own address again", () => {
  const { done, form } = fill({ isGift: true })
  // A gift form starts with the first friend, 沈砚, as recipient. Choosing the second one shows that
  // the request follows the choice.
  form.write({ recipientFriendId: man.id })
  form.submit()
  const parcel = { receiverName: '小满', receiverPhone: man.phoneNumber, shippingAddress: '送到小满身边' }
  expect(done.mock.calls).toMatchObject([[{ recipient: man, ...parcel }]])
  const addresses = [readAddress({ receiverName: '前台', shippingAddress: HOME, isDefault: true })]
  // The finished request carries the friend's parcel words. They must not end up in the address
  // fields, which would be used if the user switched to receiving the product themselves.
  const again = fill({ addresses, filled: done.mock.calls[0]?.[0] }).form
  expect(again.state.get()).toMatchObject({ receiveMode: 'friend', recipientFriendId: man.id })
  expect(again.state.get()).toMatchObject({ receiverName: '前台', shippingAddress: HOME })
})

test('the content of an earlier form can be discarded, and a gift still opens with a friend as recipient', () => {
  const first = fill()
  first.form.write({ shippingAddress: HOME, buyerNote: '晚安' })
  first.form.submit()
  const giveUp = vi.fn()
  // The earlier request was for the user, so restoring it alone would select "self". The offer's
  // `isGift` overrides that, while the note is still restored.
  const { form } = fill({ filled: first.done.mock.calls[0]?.[0], giveUp, isGift: true })
  expect(form.state.get()).toMatchObject({ receiveMode: 'friend', buyerNote: '晚安' })
  form.restored.undo()
  expect([form.state.get().buyerNote, giveUp.mock.calls.length]).toEqual(['', 1])
})

// The friend is recognised by the phone number, not by the name. The street address is still
// suggested.
test("an address that was saved with a friend's name is used with the user's own name and number", () => {
  const saved = { receiverName: '沈砚', receiverPhone: shen.phoneNumber, shippingAddress: HOME, isDefault: true }
  const { form } = fill({ addresses: [readAddress(saved)] })
  expect(form.state.get()).toMatchObject({ receiverName: '晚风', receiverPhone: '13800000001', shippingAddress: HOME })
})

test('each friend who pays or receives something replies once for each piece', () => {
  const { form } = fill({ pieces: new Map([['lamp', 3]]) })
  const replies = () => form.replies(form.state.get())
  expect([form.count, form.total, replies()]).toEqual([3, 300, 0])
  // Both ids default to the first friend, so one agent replies for 3 pieces. With a second friend
  // as recipient, it is 2 agents times 3 pieces, which makes 6.
  form.write({ payMode: 'friend', receiveMode: 'friend' })
  expect(replies()).toBe(3)
  form.write({ recipientFriendId: man.id })
  expect(replies()).toBe(6)
})

test('after a failed purchase, the form opens as it was filled in', () => {
  const first = fill()
  first.form.write({
    payMode: 'friend',
    payerFriendId: '72',
    shippingAddress: HOME,
    buyerNote: '晚安',
    paymentMessage: '求你',
  })
  first.form.submit()
  const filled = first.done.mock.calls[0]?.[0]
  const again = fill({ filled })
  again.form.submit()
  expect(again.done.mock.calls).toEqual([[filled]])
})

test('what the user has changed in the form is kept when it is closed without paying', () => {
  const keep = vi.fn()
  // Nothing is submitted here: `write` itself hands the current choices to `keep`, as long as
  // payer and recipient are known.
  fill({ keep }).form.write({ shippingAddress: HOME, buyerNote: '晚安' })
  const again = fill({ filled: keep.mock.calls[0]?.[0] }).form
  expect(again.state.get()).toMatchObject({ shippingAddress: HOME, buyerNote: '晚安' })
})

test('the form for an unpaid order only asks who pays', () => {
  const done = vi.fn()
  // The recipient is the same agent who is the first choice as payer. That agent is counted once,
  // so the number of replies stays 1 whoever pays.
  const order = readOrder({ id: 1, priceCoins: 80, recipientType: 'AGENT', recipientId: '71' })
  const keep = vi.fn()
  const form = createPaymentForm({ order, options, balance: 79, filled: undefined, giveUp: undefined, keep }, done)
  form.submit()
  expect([told(), form.replies(form.state.get())]).toEqual(['微聊虚拟币不足，还差 1', 1])
  form.write({ payMode: 'friend' })
  expect(form.replies(form.state.get())).toBe(1)
  form.submit()
  // The friend can be asked although the balance is too low, and the first preset is sent because
  // no message was written.
  expect(done).toHaveBeenCalledWith({ payer: shen, paymentMessage: '这个我看上了，你帮我买一下呗' })
})
