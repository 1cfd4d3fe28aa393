import { useState } from 'react'
import { haptic } from '@/platform/phone'
import { PrimaryButton, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { showAppDialog } from '@/ui/sheets'
import styles from './CheckInDialog.module.css'

export interface CheckInDialogProps {
  /** Consecutive days with a check-in, without today. */
  readonly streak: number
  readonly nextReward: number
  /** Returns the gained energy. */
  readonly checkIn: () => Promise<number>
}

function describeStreak(streak: number, gained: number | undefined): string {
  if (gained === undefined) return streak < 1 ? '开启你的连续签到' : `已连续签到 ${streak} 天，别断哦`
  return gained < 1 ? '今天已经签过啦' : `已连续签到 ${streak + 1} 天`
}

function CheckInDialog(props: CheckInDialogProps & { onClose: (gained?: number) => void }) {
  const { streak, nextReward, checkIn, onClose } = props
  const [gained, setGained] = useState<number>()
  const [isSigning, setSigning] = useState(false)
  const [hasFailed, setFailed] = useState(false)

  async function sign() {
    haptic('medium')
    setSigning(true)
    setFailed(false)
    try {
      setGained(await checkIn())
    } catch {
      setFailed(true)
    }
    setSigning(false)
  }

  const isDone = gained !== undefined
  return (
    <section className={styles.card} data-testid="check-in">
      <span className={styles.badge}>
        <Icon name={isDone ? 'check' : 'calendar_today'} size={28} />
      </span>
      <h2 className={styles.title}>{isDone ? '签到成功' : '今日签到'}</h2>
      <p className={styles.streak}>{describeStreak(streak, gained)}</p>
      <p className={styles.reward}>
        <b>+{gained ?? nextReward}</b> 能量
      </p>
      {hasFailed && (
        <p className={styles.error} role="alert">
          签到失败，请稍后重试
        </p>
      )}
      <PrimaryButton
        label={isDone ? '开心收下' : hasFailed ? '重试' : '立即签到'}
        busy={isSigning}
        onTap={isDone ? () => onClose(gained) : sign}
      />
      {!isDone && <TextButton label="稍后再说" color="var(--text-secondary)" onTap={isSigning ? undefined : onClose} />}
    </section>
  )
}

/** Offers today's check-in. Returns the gained energy, or undefined if the user postponed it. */
export const showCheckInDialog = (props: CheckInDialogProps): Promise<number | undefined> =>
  showAppDialog<number>(({ close }) => <CheckInDialog {...props} onClose={close} />, { barrier: 0.62 })
