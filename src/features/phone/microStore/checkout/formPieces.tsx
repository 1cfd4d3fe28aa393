/*
 * Draws the parts from which the store's payment forms are put together: the choice of a payer or
 * recipient, the message to a paying friend, text fields, address chips and hint lines. The pieces
 * hold no form content of their own: values come in through props, and taps and typing go out
 * through callbacks. `PayerSection` is the one piece that is connected to a form directly. It
 * subscribes to the form's state and sends changes to `write`, and the changed state then renders
 * it again.
 */
import { useHolder, type Watchable } from '@/core/holders'
import { usePage } from '@/core/router'
import { takeSuggestion } from '@/shared/talk/takeSuggestion'
import { Tappable } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { TextInput, type TextInputProps } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { SheetSection } from '../pieces/StoreSheet'
import type { MicroParty } from '../records/checkout'
import { PAYMENT_MESSAGES, type PayerFields, type Who } from './checkoutForm'
import styles from './formPieces.module.css'

export const CheckoutHintLine = ({ icon, text }: { icon: IconName; text: string }) => (
  <p className={styles.hint}>
    <Icon name={icon} size={16} />
    {text}
  </p>
)

interface WhoChoiceProps {
  /** The labels of "self" and "friend". */
  labels: readonly [string, string]
  /**
   * In the same order as the labels. The names also become the test ids, such as `micro-toll` for
   * `toll`, so a different icon changes the id that tests look for.
   */
  icons: readonly [IconName, IconName]
  value: Who
  onChange: (who: Who) => void
}

/**
 * The values are fixed to "self" and "friend", so callers vary the wording and icons but can pass
 * the result straight to a form's `payMode` or `receiveMode`.
 */
const WhoChoice = ({ labels, icons, value, onChange }: WhoChoiceProps) => (
  <FormSegmentedChoice
    items={[
      { value: 'self', label: labels[0], icon: icons[0], testId: `micro-${icons[0]}` },
      { value: 'friend', label: labels[1], icon: icons[1], testId: `micro-${icons[1]}` },
    ]}
    value={value}
    onChange={onChange}
  />
)

interface FriendStripProps {
  friends: readonly MicroParty[]
  /**
   * If no friend has this id, for example because it is empty, no button is marked as pressed.
   */
  chosenId: string
  onChoose: (friend: MicroParty) => void
  emptyText: string
}

/**
 * Without friends, the text takes the place of the list, so that the user sees why there is
 * nothing to choose. Submitting in that state is refused by the form, not here.
 */
const AgentFriendStrip = ({ friends, chosenId, onChoose, emptyText }: FriendStripProps) =>
  friends.length === 0 ? (
    <p className={styles.noFriends}>{emptyText}</p>
  ) : (
    <div className={styles.friends}>
      {friends.map((friend) => (
        <button
          key={friend.id}
          type="button"
          className={styles.friend}
          aria-pressed={friend.id === chosenId}
          onClick={() => onChoose(friend)}
        >
          <CircularAvatar picture={friend.avatarUrl} radius={19} />
          <span className={styles.friendName}>{friend.displayName}</span>
        </button>
      ))}
    </div>
  )

/** A choice between the user and their friends. If "friend" is selected, it also shows the list of friends. */
export const PartyChoice = ({
  friends,
  chosenId,
  onChoose,
  emptyText,
  ...choice
}: WhoChoiceProps & FriendStripProps) => (
  <>
    <WhoChoice {...choice} />
    {choice.value === 'friend' && (
      <AgentFriendStrip friends={friends} chosenId={chosenId} onChoose={onChoose} emptyText={emptyText} />
    )}
  </>
)

interface PayerSectionProps {
  /**
   * Limited to the payer's fields, so that the purchase form, which has more fields, fits as well
   * as the form for an open order.
   */
  form: { readonly state: Watchable<PayerFields>; write: (change: Partial<PayerFields>) => void }
  friends: readonly MicroParty[]
  /**
   * For display. Whether the balance is sufficient is decided by the form when it is submitted.
   */
  balance: number
}

export function PayerSection({ form: { state, write }, friends, balance }: PayerSectionProps) {
  const { payMode, payerFriendId, paymentMessage } = useHolder(state)
  const page = usePage()
  // `get` reads the state when it is called instead of using the text from this render. Code that
  // keeps this object for longer, such as an action that the user taps later, thus sees what has
  // been typed since.
  const message = {
    get: () => state.get().paymentMessage,
    set: (paymentMessage: string) => write({ paymentMessage }),
  }
  // Switching to "self" removes the message field, but its text stays in the form's state and is
  // there again after switching back. The form leaves the message empty if the user pays.
  const isFriend = payMode === 'friend'
  return (
    <SheetSection icon="payments_outlined" title="谁来付款">
      <PartyChoice
        labels={['自己付款', '好友代付']}
        icons={['account_balance_wallet', 'volunteer_activism']}
        value={payMode}
        onChange={(payMode) => write({ payMode })}
        friends={friends}
        chosenId={payerFriendId}
        onChoose={({ id }) => write({ payerFriendId: id })}
        emptyText="还没有可代付的智能体好友"
      />
      <CheckoutHintLine
        icon={isFriend ? 'favorite_border' : 'toll'}
        text={isFriend ? '不限制代付金额和次数，由好友结合人设与关系自行决定' : `当前微聊虚拟币余额 ${balance}`}
      />
      {isFriend && (
        <PayForMeMessageField
          value={paymentMessage}
          onChange={message.set}
          onTake={(preset) => takeSuggestion(page, message, PAYMENT_MESSAGES, preset)}
        />
      )}
    </SheetSection>
  )
}

interface PayForMeMessageFieldProps {
  value: string
  onChange: (text: string) => void
  /**
   * Separate from `onChange`, because a tap on a preset replaces the whole text and goes through
   * `takeSuggestion`, while typing is written directly.
   */
  onTake: (preset: string) => void
}

/**
 * A preset is marked by comparing texts, so there is no separate record of which one was tapped.
 * Spaces around the text don't matter, as the form trims them too, but changing a single character
 * removes the mark. If the field is emptied, a form that is opened again with these choices starts
 * with the first preset.
 */
const PayForMeMessageField = ({ value, onChange, onTake }: PayForMeMessageFieldProps) => (
  <div className={styles.message}>
    <h4>代付消息</h4>
    <div className={styles.presets}>
      {PAYMENT_MESSAGES.map((preset) => (
        <button key={preset} type="button" aria-pressed={value.trim() === preset} onClick={() => onTake(preset)}>
          {preset}
        </button>
      ))}
    </div>
    <TextInput
      className={styles.words}
      value={value}
      onChange={onChange}
      hint="也可以自己填写想对代付好友说的话"
      label="代付消息"
      maxLength={120}
      minLines={2}
      testId="micro-payment-message"
    />
  </div>
)

interface CheckoutTextFieldProps extends TextInputProps {
  icon: IconName
  /**
   * Required here, because it is shown next to the icon as well as being passed on to the input.
   */
  label: string
}

/**
 * The input sits inside the label element, so a tap on the icon or the caption also focuses the
 * field. Everything except `icon` is handed on unchanged.
 */
export const CheckoutTextField = ({ icon, ...input }: CheckoutTextFieldProps) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the field is inside
  <label className={styles.field}>
    <Icon name={icon} size={18} />
    <span>{input.label}</span>
    <TextInput {...input} />
  </label>
)

/** What the friends' replies will cost. */
export const EnergyHint = ({ replies, energyPerReply }: { replies: number; energyPerReply: number }) => (
  <CheckoutHintLine
    icon="bolt"
    text={
      replies > 0
        ? `本次最多产生 ${replies} 次智能体回复，需预留 ${replies * energyPerReply} 能量；只按实际回复次数扣费`
        : '本次无需消耗能量'
    }
  />
)

interface AddressChipProps {
  text: string
  isDefault: boolean
  /**
   * Decided by the caller and independent of `isDefault`: the default address has its own icon
   * even while another one is chosen.
   */
  isChosen: boolean
  onTap: () => void
}

/**
 * The chosen style is added to the basic one instead of replacing it, so it needs to contain just
 * the differences.
 */
export const SavedAddressChip = ({ text, isDefault, isChosen, onTap }: AddressChipProps) => (
  <Tappable className={isChosen ? `${styles.address} ${styles.chosen}` : styles.address} onTap={onTap}>
    <Icon name={isDefault ? 'home' : 'location_on_outlined'} size={13} />
    <span>{text}</span>
  </Tappable>
)
