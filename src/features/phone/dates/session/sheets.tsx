/*
 * Asks the user the questions that come up during a date, each in a sheet of its own. The content
 * of a sheet gets a `close` function and hands the answer to it, which settles the promise the
 * caller is waiting for. Nothing is sent or changed from here: the caller acts on the answer. The
 * question about voice costs goes through the shared dialog and only gets its texts and colours
 * here.
 */
import { useHolder, type Watchable } from '@/core/holders'
import type { FollowedState } from '@/shared/followRecord'
import { askVoiceCost, type VoiceQuote } from '@/shared/paidVoice'
import { PrimaryButton, SecondaryButton, Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { AccentTile } from '../look/pieces'
import { showDateSheet } from '../look/sheet'
import {
  type DateExperience,
  type DateSession,
  type DateShopItem,
  hasPendingEvent,
  isTerminalDate,
} from '../records/session'
import type { DateDialogs, TripAction } from './dateSession'
import { SceneShopSheet } from './SceneShopSheet'
import styles from './sheets.module.css'
import { sceneItemIcon } from './shopIcons'

const Heading = ({ icon, color, title }: { icon: IconName; color: string; title: string }) => (
  <h2 className={styles.heading}>
    <Icon name={icon} size={22} color={color} />
    {title}
  </h2>
)

interface TripActionRowProps {
  icon: IconName
  title: string
  subtitle: string
  color: string
  testId: string
  onTap: () => void
}

/**
 * A whole row is the button, and the arrow at its end is only decoration.
 */
const TripActionRow = ({ icon, title, subtitle, color, testId, onTap }: TripActionRowProps) => (
  <Tappable className={styles.row} testId={testId} onTap={onTap}>
    <AccentTile icon={icon} color={color} />
    <span>
      <b>{title}</b>
      <small>{subtitle}</small>
    </span>
    <Icon name="chevron_right" size={20} color="var(--text-dim)" />
  </Tappable>
)

/**
 * The words depend on the payment alone. Both cases lead to the same `abandon`, so the subtitle is
 * what tells the user whether energy is lost.
 */
const describeLeaving = ({ isCharged }: DateSession) =>
  isCharged
    ? { title: '直接离开', subtitle: '已经支付的能量不会退回' }
    : { title: '取消邀请', subtitle: '尚未产生费用' }

interface TripActionsProps {
  /**
   * Has to be the live state, because the sheet can stay open while the agent answers or the scene
   * becomes ready.
   */
  date: Watchable<FollowedState<DateSession>>
  onChoose: (action: TripAction) => void
}

/** Follows the date: it can only be finished when the agent has answered. */
function TripActions({ date, onChoose }: TripActionsProps) {
  // Renders again with each change of the date, so the row for finishing appears or disappears in
  // the open sheet, and the words for leaving follow the payment.
  const { value } = useHolder(date)
  // If the date ends while the sheet is open, both rows vanish and no outdated action can be
  // chosen.
  if (!value || isTerminalDate(value)) return null
  return (
    <>
      {value.status === 'ACTIVE' && !hasPendingEvent(value) && (
        <TripActionRow
          icon="auto_awesome"
          title="自然结束行程"
          subtitle="生成告别与本次回忆"
          color="var(--gold)"
          testId="finish-date"
          onTap={() => onChoose('finish')}
        />
      )}
      <TripActionRow
        icon="logout"
        {...describeLeaving(value)}
        color="var(--accent)"
        testId="abandon-date"
        onTap={() => onChoose('abandon')}
      />
    </>
  )
}

function PurchaseConfirmSheet(props: {
  item: DateShopItem
  placeName: string
  /**
   * The balance the caller has read before asking. It isn't updated while the sheet is open.
   */
  balance: number
  onConfirm: () => void
}) {
  const { item, placeName, balance, onConfirm } = props
  // An exact match is enough: a balance of 50 pays for a price of 50, while 49 doesn't. Below the
  // price, the button loses its `onTap` and the terms show the balance instead, so `onConfirm`
  // can't be called.
  const isAffordable = balance >= item.price
  return (
    <div className={styles.purchase}>
      <AccentTile icon={sceneItemIcon(item.code)} color="var(--gold)" size={48} />
      <h2>{item.name}</h2>
      <small>
        {placeName} · {item.price} 微聊虚拟币
      </small>
      <p>{item.description}</p>
      <p className={styles.terms} data-short={isAffordable ? undefined : ''}>
        {isAffordable ? '购买后智能体会自然回应，并占用1次行程互动。' : `微聊虚拟币不足，当前余额 ${balance}。`}
      </p>
      <PrimaryButton
        label={isAffordable ? '确认购买' : '余额不足'}
        icon="shopping_bag"
        height={46}
        glow={false}
        color="var(--gold)"
        testId="confirm-purchase"
        onTap={isAffordable ? onConfirm : undefined}
      />
    </div>
  )
}

export const dateDialogs: DateDialogs = {
  // Names the price and the number of turns before anything is sent, since the energy is charged
  // later, when the scene is ready.
  async confirmStart({ locationName, energyCost, maxTurns }) {
    const answer = await showDateSheet<boolean>(
      (close) => (
        <>
          <Heading icon="directions_walk" color="var(--mint)" title="确认出发" />
          <p className={styles.text}>
            本次前往 {locationName}，场景生成成功后一次支付 {energyCost} 能量，包含最多 {maxTurns}{' '}
            次互动。畅聊卡不抵扣。
          </p>
          <div className={styles.answers}>
            <SecondaryButton label="再等等" onTap={() => close(false)} />
            <PrimaryButton
              label="现在出发"
              icon="directions_walk"
              glow={false}
              color="var(--mint)"
              testId="confirm-depart"
              onTap={() => close(true)}
            />
          </div>
        </>
      ),
      { careful: true },
    )
    // Only the button for departing gives true. Undefined, when no button was used, becomes false,
    // as the caller expects a boolean.
    return answer === true
  },

  // Has no button for declining, so the user says no by closing the sheet.
  async confirmFinish() {
    const answer = await showDateSheet<boolean>(
      (close) => (
        <>
          <Heading icon="waving_hand" color="var(--accent)" title="准备告别" />
          <p className={styles.text}>对方会完成最后一句话，这段行程也会写入回忆册。</p>
          <PrimaryButton
            label="结束行程"
            icon="auto_awesome"
            glow={false}
            testId="confirm-finish"
            onTap={() => close(true)}
          />
        </>
      ),
      { careful: true },
    )
    return answer === true
  },

  // Passes the answer on unchanged, because undefined already means that no action was chosen.
  askAction: (date) =>
    showDateSheet<TripAction>((close) => <TripActions date={date} onChoose={close} />, { careful: true }),

  // Unlike the actions, the shop gets the date and the scene as they were when it was opened.
  openShop: (date: DateSession, scene: DateExperience) =>
    showDateSheet<DateShopItem>((close) => <SceneShopSheet date={date} scene={scene} onChoose={close} />, {
      heightShare: 0.76,
    }),

  // The confirmation is a second sheet after the shop, so choosing an item there doesn't buy it
  // yet.
  async confirmPurchase(item, { locationName }, balance) {
    const answer = await showDateSheet<boolean>(
      (close) => (
        <PurchaseConfirmSheet item={item} placeName={locationName} balance={balance} onConfirm={() => close(true)} />
      ),
      { careful: true },
    )
    return answer === true
  },

  // Length and price come from the same quote, and the button repeats the price from the terms, so
  // the two can't differ.
  confirmVoice: (quote: VoiceQuote) =>
    askVoiceCost(quote, {
      title: '生成这一句语音',
      terms: `本句可朗读 ${quote.billableCharacters} 字，按现有语音规则核算，需要 ${quote.energyCost} 能量。生成成功后扣费，之后重播不再扣费。`,
      declineLabel: '暂不生成',
      acceptLabel: `${quote.energyCost} 能量生成`,
      accent: '#62d8b9',
      onAccent: '#2a1510',
    }),
}
