/*
 * Lets the user plan a date at one place and hand over the result as an `InvitationChoice`, and
 * also holds the card shown during sending and the sheet for date settings. Friend, mode and time
 * are read from the `plan` holder and patched back into it, while the note goes through
 * `useUnsavedText`, so neither depends on the sheet staying mounted. Nothing here talks to the
 * server: the sheets report through `onSend` and `onSave`, and the caller does the rest.
 */
import { useState } from 'react'
import { writeChinaTime } from '@/core/chinaTime'
import { useHolder } from '@/core/holders'
import { serviceTime } from '@/core/signing'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { PrimaryButton } from '@/ui/buttons'
import { Switch } from '@/ui/form/Switch'
import { TextInput } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { DateAvatar, PlacePicture } from '../look/pieces'
import { DateSheet } from '../look/sheet'
import type { InvitationInputs } from '../map/datesHome'
import { sayAtCentre } from '../say'
import { DepartureTimePicker } from './DepartureTimePicker'
import styles from './InvitationSheet.module.css'
import { firstBooking, type InvitationChoice, LONGEST_NOTE, momentOf, notePlace } from './invitation'

const SectionTitle = ({ icon, text }: { icon: IconName; text: string }) => (
  <h3 className={styles.section}>
    <Icon name={icon} size={17} color="var(--gold)" />
    {text}
  </h3>
)

interface InvitationSheetProps extends InvitationInputs {
  onSend: (choice: InvitationChoice) => void
}

export function InvitationSheet({ location, friends, maxTurns, canBook, plan, onSend }: InvitationSheetProps) {
  // React calls `firstBooking` only for the first render, so the suggested time doesn't jump while
  // the sheet is open. At 15:55 it looks for a slot after 16:01, skips 16:00 and suggests 18:00.
  const [soonest] = useState(firstBooking)
  // A new plan is an empty object, which means no friend, leaving now, and the suggested time. The
  // suggestion isn't written to the plan, so a reopened sheet computes a new one unless the user
  // has picked a time.
  const { friend, isBooked = false, booking = soonest } = useHolder(plan)
  // The note is stored per place under the key that `invite` in datesHome.ts drops after a
  // successful sending. Both must use `notePlace`, or an old note would come back.
  const [note, write] = useUnsavedText(notePlace(location))
  // Takes the friend as an argument because `friend` may be undefined, which the type of a choice
  // doesn't allow.
  const send = (invitee: NonNullable<typeof friend>) => {
    const moment = momentOf(booking)
    // the time stays selected while the user changes the day or writes the note, so it may have passed
    if (isBooked && moment.getTime() <= serviceTime()) return sayAtCentre('这个时间已经过了，换一个吧')
    // The plan keeps its booking when the user switches back to "now", so `isBooked` has to decide
    // whether a time is sent at all.
    const scheduledFor = isBooked ? writeChinaTime(moment) : undefined
    onSend({ friend: invitee, note: note.trim(), scheduledFor })
  }
  // Without a friend `onTap` is undefined, so `send` can't run before someone is chosen.
  const button = (
    <PrimaryButton
      label="发送邀请"
      icon="send"
      glow={false}
      testId="send-invitation"
      onTap={friend && (() => send(friend))}
    />
  )
  return (
    <DateSheet footer={button} testId="date-invitation">
      <div className={styles.sheet}>
        <header className={styles.place}>
          <PlacePicture code={location.code} />
          <div>
            <h2>{location.name}</h2>
            <p>{location.subtitle}</p>
          </div>
        </header>
        <SectionTitle icon="people_alt" text="和谁一起去" />
        <div className={styles.friends} role="radiogroup" aria-label="和谁一起去">
          {friends.map((one) => (
            // biome-ignore lint/a11y/useSemanticElements: a radio input can't contain a picture
            <button
              key={one.id}
              type="button"
              role="radio"
              aria-checked={one.id === friend?.id}
              className={styles.friend}
              data-testid={`invite-${one.id}`}
              onClick={() => plan.patch({ friend: one })}
            >
              <DateAvatar src={one.avatarUrl} size={44} />
              <span className={styles.friendName}>{one.name}</span>
              {one.id === friend?.id && <Icon name="check_circle" size={16} className={styles.check} />}
            </button>
          ))}
        </div>
        <SectionTitle icon="schedule" text="什么时候出发" />
        <DepartureTimePicker
          isBooked={isBooked}
          canBook={useHolder(canBook)}
          booking={booking}
          onBooked={(isBooked) => plan.patch({ isBooked })}
          onBooking={(booking) => plan.patch({ booking })}
        />
        <SectionTitle icon="edit_note" text="邀请附言" />
        <TextInput
          className={styles.note}
          value={note}
          onChange={write}
          hint="今晚有空吗？一起出去走走。"
          label="邀请附言"
          maxLength={LONGEST_NOTE}
          minLines={2}
          maxLines={4}
          testId="invitation-note"
        />
        <p className={styles.cost}>
          <Icon name="bolt" size={16} />
          <span>
            发送邀请和等待回应不扣费。正式出发一次支付 {location.energyCost} 能量，包含完整场景与最多 {maxTurns}{' '}
            次互动；畅聊卡不抵扣。
          </span>
        </p>
      </div>
    </DateSheet>
  )
}

/** Shown while the invitation is being sent. */
export const InvitationSendingCard = ({
  name,
  avatarUrl,
  place,
}: {
  name: string
  avatarUrl: string
  place: string
}) => (
  <div className={styles.sending} role="status" aria-label="发送邀请">
    <span className={styles.ring}>
      <DateAvatar src={avatarUrl} size={54} />
    </span>
    <h2>邀请正在送给 {name}</h2>
    <p>{place}</p>
  </div>
)

/**
 * `isProactive` is the saved value on entry, and `onSave` gets the value the user wants.
 */
interface DateSettingsSheetProps {
  isProactive: boolean
  onSave: (isProactive: boolean) => void
}

export function DateSettingsSheet({ isProactive, onSave }: DateSettingsSheetProps) {
  // The switch changes only this local copy. Dismissing the sheet therefore discards the change,
  // and the button reports the final position.
  const [isOn, setOn] = useState(isProactive)
  return (
    <>
      <h2 className={styles.title}>赴约设置</h2>
      <div className={styles.setting}>
        <Icon name="favorite_border" size={22} color="var(--accent)" />
        <span>
          <b>接收智能体主动邀约</b>
          <small>仅已建立连接的智能体可以邀请你</small>
        </span>
        <Switch value={isOn} onChange={setOn} label="接收智能体主动邀约" testId="proactive-dates" />
      </div>
      <PrimaryButton label="保存设置" height={46} glow={false} onTap={() => onSave(isOn)} />
    </>
  )
}
