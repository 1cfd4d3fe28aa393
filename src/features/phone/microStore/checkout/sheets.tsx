/*
 * Lets the user fill in a checkout, or choose who pays for an existing order, and resolves with
 * that choice. Both ask functions open an app sheet and pass its `close` down as `onClose`. The
 * form object gets the same callback, while closing the sheet without a choice calls it with no
 * argument, which gives `undefined`. What is typed lives in the form's state: the components
 * render the held fields and send changes back through the form, so they keep no copy of their
 * own.
 */
import { useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { phoneFormatters } from '@/shared/phoneCodes'
import { RestoredNotice } from '@/shared/restoredWork'
import { PrimaryButton } from '@/ui/buttons'
import type { TextField } from '@/ui/form/TextInput'
import { showAppSheet } from '@/ui/sheets'
import { SheetSection, StoreSheet } from '../pieces/StoreSheet'
import type { MicroCheckoutRequest, MicroPaymentChoice } from '../records/checkout'
import type { CheckoutOffer, PaymentOffer } from './checkout'
import { createCheckoutForm, createPaymentForm, type WrittenField } from './checkoutForm'
import {
  CheckoutHintLine,
  CheckoutTextField,
  EnergyHint,
  PartyChoice,
  PayerSection,
  SavedAddressChip,
} from './formPieces'
import styles from './formPieces.module.css'

/**
 * `Offer` is what the sheet shows and `Choice` is what it returns. Calling `onClose` without a
 * choice means that the user has cancelled.
 */
interface SheetProps<Offer, Choice> {
  offer: Offer
  onClose: (choice?: Choice) => void
}

function CheckoutSheet({ offer, onClose }: SheetProps<CheckoutOffer, MicroCheckoutRequest>) {
  const page = usePage()
  const { products, options, addresses, balance } = offer
  // The initializer runs only on the first render, so the form and what was typed survive later
  // renders. A changed `offer` would not reach a form that already exists.
  const [form] = useState(() => createCheckoutForm(offer, onClose))
  const fields = useHolder(form.state)
  const { count, total } = form
  // With an empty list `product` is undefined, which is why the picture, title and seller are read
  // with `?.`.
  const [product] = products
  // For a gift, the saved addresses and the three receiver fields are not rendered, so their
  // entries in `written` are null or missing.
  const isGift = fields.receiveMode === 'friend'
  // This counts products, not pieces: three pieces of one product still show its name and seller,
  // and only the details line says 3 件. Two different products get the title that sums up the
  // pieces.
  const isSingle = products.length === 1
  // Kept in a ref because the fields are only needed when submitting, and registering one must not
  // cause a render.
  const written = useRef<Partial<Record<WrittenField, TextField | null>>>({})
  // Each render makes a new callback, so React calls the previous one with null and then the new
  // one with the field. The entry is right again before the user can tap anything.
  const refOf = (name: WrittenField) => (field: TextField | null) => {
    written.current[name] = field
  }
  const submit = () => {
    // The form returns the name of a field that needs correcting, or nothing. Such a name must
    // match a `ref` given below, otherwise the tap has no visible effect.
    const wrong = form.submit()
    // the field may be out of view
    if (wrong) written.current[wrong]?.focus()
  }
  // Address chips appear from two saved addresses on, since a single one leaves nothing to choose.
  // A chip is marked by comparing its address with the text in the field, so editing the address
  // by hand removes the mark.
  return (
    <StoreSheet
      picture={product?.imageUrl ?? ''}
      title={isSingle ? (product?.name ?? '') : `${count} 件商品统一结算`}
      details={`共 ${total} 虚拟币 · ${count} 件${isSingle ? ` · ${product?.sellerName}` : ''}`}
      onClose={() => onClose()}
      testId="micro-checkout"
      footer={
        <PrimaryButton
          label={fields.payMode === 'friend' ? `发送 ${total} 虚拟币代付请求` : `确认支付 ${total} 虚拟币`}
          onTap={submit}
          testId="micro-checkout-submit"
        />
      }
    >
      <RestoredNotice restored={form.restored} />
      <PayerSection form={form} friends={options.friends} balance={balance} />
      <SheetSection icon="card_giftcard" title="谁来收货">
        <PartyChoice
          labels={['自己收货', '送给好友']}
          icons={['person_outline', 'redeem']}
          value={fields.receiveMode}
          onChange={(receiveMode) => form.write({ receiveMode })}
          friends={options.friends}
          chosenId={fields.recipientFriendId}
          onChoose={({ id }) => form.write({ recipientFriendId: id })}
          emptyText="还没有可赠送的智能体好友"
        />
        <CheckoutHintLine
          icon="chat_bubble_outline"
          text={
            isGift
              ? '送达后会写入收礼好友的单聊，并由对方结合关系作出回应'
              : '买给自己时，也可以邀请智能体好友代付，代付请求会发送到对应单聊'
          }
        />
      </SheetSection>
      <SheetSection icon="local_shipping_outlined" title="收货信息">
        {!isGift && addresses.length > 1 && (
          <div className={styles.addresses}>
            {addresses.map((address, index) => (
              <SavedAddressChip
                key={address.id || index}
                text={`${address.receiverName} · ${address.shippingAddress}`}
                isDefault={address.isDefault}
                isChosen={address.shippingAddress === fields.shippingAddress}
                onTap={() => form.takeAddress(address, page)}
              />
            ))}
          </div>
        )}
        <div className={styles.fields}>
          {!isGift && (
            <>
              <CheckoutTextField
                icon="person_outline"
                label="收货人"
                value={fields.receiverName}
                onChange={(receiverName) => form.write({ receiverName })}
                maxLength={80}
                testId="micro-receiver-name"
                ref={refOf('receiverName')}
              />
              <CheckoutTextField
                icon="phone_outlined"
                label="手机号"
                value={fields.receiverPhone}
                onChange={(receiverPhone) => form.write({ receiverPhone })}
                maxLength={11}
                formatters={phoneFormatters}
                type="tel"
                testId="micro-receiver-phone"
                ref={refOf('receiverPhone')}
              />
              <CheckoutTextField
                icon="location_on_outlined"
                label="收货地址"
                value={fields.shippingAddress}
                onChange={(shippingAddress) => form.write({ shippingAddress })}
                maxLength={255}
                minLines={2}
                testId="micro-address"
                ref={refOf('shippingAddress')}
              />
            </>
          )}
          <CheckoutTextField
            icon="edit_note"
            label="随礼留言（选填）"
            value={fields.buyerNote}
            onChange={(buyerNote) => form.write({ buyerNote })}
            maxLength={300}
            minLines={2}
            testId="micro-note"
          />
        </div>
      </SheetSection>
      <EnergyHint replies={form.replies(fields)} energyPerReply={options.energyPerAgentReply} />
      <CheckoutHintLine icon="verified_outlined" text="付款后模拟物流会立即送达，无需店主发货或确认收货" />
    </StoreSheet>
  )
}

/**
 * Asks only who pays, because recipient and price are already fixed by the order. There are no
 * receiver fields here, hence no refs and no focusing after a submit.
 */
function OrderPaymentSheet({ offer, onClose }: SheetProps<PaymentOffer, MicroPaymentChoice>) {
  const { order, options, balance } = offer
  // Created once for the same reason as the checkout form: a new form on each render would lose
  // the chosen payer.
  const [form] = useState(() => createPaymentForm(offer, onClose))
  const fields = useHolder(form.state)
  // `form.submit` is handed to the button without its object, so it must not depend on `this`.
  return (
    <StoreSheet
      picture={order.productImageUrl}
      title={order.productName}
      details={`送给 ${order.recipientName} · ${order.priceCoins} 虚拟币`}
      onClose={() => onClose()}
      testId="micro-payment"
      footer={
        <PrimaryButton
          label={fields.payMode === 'friend' ? '发送代付请求' : '立即付款'}
          onTap={form.submit}
          testId="micro-payment-submit"
        />
      }
    >
      <RestoredNotice restored={form.restored} />
      <PayerSection form={form} friends={options.friends} balance={balance} />
      <EnergyHint replies={form.replies(fields)} energyPerReply={options.energyPerAgentReply} />
    </StoreSheet>
  )
}

/** `careful`: the sheet's button pays, so it must not react to a double tap on the button that opened the sheet. */
export const askCheckout = (offer: CheckoutOffer): Promise<MicroCheckoutRequest | undefined> =>
  showAppSheet<MicroCheckoutRequest>(({ close }) => <CheckoutSheet offer={offer} onClose={close} />, {
    barrier: 0.7,
    careful: true,
  })

/**
 * `careful` matters here for the same reason as in `askCheckout`: the footer button pays at once,
 * or sends the request to a friend.
 */
export const askPayment = (offer: PaymentOffer): Promise<MicroPaymentChoice | undefined> =>
  showAppSheet<MicroPaymentChoice>(({ close }) => <OrderPaymentSheet offer={offer} onClose={close} />, {
    barrier: 0.7,
    heightShare: 0.88,
    careful: true,
  })
