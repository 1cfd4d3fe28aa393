/*
 * Holds the two sheets that come before a checkup. askForLastResult lets the user choose between
 * the last report and a new one, and confirmCheck asks for consent to the price. Neither starts a
 * check or takes energy: they only return the answer, and the caller acts on it.
 */
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { accentStyle } from '@/ui/accent'
import { ActionButton, SecondaryButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { formatAge } from '@/ui/text/times'
import type { CheckupItem } from './records'
import { reportLookOf } from './reportLooks'
import styles from './sheets.module.css'

const formatCheckAge = (time: Date) => formatAge(time, { days: Infinity, date: () => '', space: ' ' })

/**
 * For an app that was checked before. Returns true for a new report, false for the last one, and undefined if the user
 * dismisses the sheet.
 */
export const askForLastResult = (item: CheckupItem): Promise<boolean | undefined> =>
  showAppSheet<boolean>(({ close }) => {
    const { title, requiredEnergy, latestReportTime } = item
    // Without a known time, the subtitle only says that the item was checked before.
    const age = latestReportTime ? `上次查于 ${formatCheckAge(latestReportTime)}` : '这一项已经查过了'
    return (
      <AppBottomSheet title={title} subtitle={age} padding="0 16px 16px">
        <div className={styles.choices}>
          <Tappable className={styles.choice} onTap={() => close(false)}>
            <Icon name="history" size={22} />
            <span>
              查看上次的结果
              <small>不花能量</small>
            </span>
          </Tappable>
          <Tappable className={styles.choice} onTap={() => close(true)}>
            <Icon name="refresh" size={22} />
            <span>
              重新查一次
              <small>花 {requiredEnergy} 能量，生成新的内容</small>
            </span>
          </Tappable>
        </div>
      </AppBottomSheet>
    )
  })

/**
 * `isRepeat` changes only the wording, not the price or the result.
 */
interface CheckQuestion {
  item: CheckupItem
  /** The user's balance. */
  energy: number
  /** True if there is already a report. */
  isRepeat: boolean
}

/** Asks the user to confirm the price of a report. */
export async function confirmCheck({ item, energy, isRepeat }: CheckQuestion): Promise<boolean> {
  const { type, title, requiredEnergy } = item
  const { accent, icon } = reportLookOf(type)
  // Compares with the balance that the caller passes in, so an outdated value gives an outdated
  // answer. A balance equal to the price is enough.
  const canPay = energy >= requiredEnergy
  // The button stays active if the energy is too low, because tapping it leads to the shortage
  // dialog.
  const label = canPay ? (isRepeat ? '确认重新生成' : '确认查询') : '能量不足'
  const answer = await showAppSheet<boolean>(
    ({ close }) => (
      <AppBottomSheet padding="4px 20px 20px" testId="confirm-check">
        <div className={styles.question} style={accentStyle(accent)}>
          <span className={styles.emblem}>
            <Icon name={icon} size={28} />
          </span>
          <h2>{isRepeat ? `重新生成${title}` : title}</h2>
          <p>
            {isRepeat
              ? `已有结果会保留，本次重新生成消耗 ${requiredEnergy} 能量`
              : `本次单独消耗 ${requiredEnergy} 能量`}
          </p>
          <div className={styles.buttons}>
            <SecondaryButton label="取消" height={46} onTap={() => close(false)} />
            <ActionButton label={label} className={styles.confirm} onTap={() => close(true)}>
              <Icon name="bolt" size={18} />
              {label}
            </ActionButton>
          </div>
        </div>
      </AppBottomSheet>
    ),
    { barrier: 0.46, careful: true },
  )
  // With 5 energy and a price of 10, confirming opens this dialog and the function returns false.
  // It doesn't wait for the dialog to close.
  if (answer && !canPay) void showEnergyShortageDialog(`本次需要 ${requiredEnergy} 能量，当前剩余 ${energy}。`)
  // The answer is undefined if the sheet is dismissed, and the comparison turns that into false.
  // True means both confirmed and affordable.
  return answer === true && canPay
}
