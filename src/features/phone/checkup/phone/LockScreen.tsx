/*
 * Shows the locked phone with the agent's last reply and a button to ask for access. The moment
 * from which the user may ask again decides both whether the button works and which hint stands
 * below it.
 */
import { AvatarPicture } from '@/shared/avatars/FramedAvatar'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import type { UnlockState } from '../records'
import { useTimeLeft } from '../useTimeLeft'
import styles from './LockScreen.module.css'

interface LockScreenProps {
  unlock: UnlockState
  agentName: string
  avatarUrl: string
  asking: boolean
  onAsk: () => void
}

/**
 * Rounds minutes up, so the wait is never understated: 59 stays "59 秒", 60 becomes "1 分钟" and 61
 * becomes "2 分钟".
 */
const describeWait = (seconds: number) => (seconds < 60 ? `${seconds} 秒` : `${Math.ceil(seconds / 60)} 分钟`)

/** The time and the date never change, because they are only decoration. */
export function LockScreen({ unlock, agentName, avatarUrl, asking, onAsk }: LockScreenProps) {
  // Either false or the text of the wait. While it is a text, the button gets no handler, so onAsk
  // can't be called before the wait is over.
  const wait = useTimeLeft(unlock.mayAskFrom, (seconds) => seconds > 0 && describeWait(seconds))
  return (
    <div className={styles.lock}>
      <p className={styles.time}>09:41</p>
      <p className={styles.date}>9月7日 星期日</p>
      <div className={styles.room} />
      {unlock.reply && (
        <div className={styles.reply} role="status">
          <AvatarPicture src={avatarUrl} diameter={26} />
          <p>
            <strong>{agentName || 'ta'}</strong>
            {unlock.reply}
          </p>
        </div>
      )}
      <ActionButton
        label="把手机给我看看"
        className={styles.ask}
        busy={asking}
        onTap={wait ? undefined : onAsk}
        testId="ask-for-phone"
      >
        「把手机给我看看」
      </ActionButton>
      <p className={styles.hint}>{wait ? `ta 刚拒绝过，${wait}后可以再问` : '问一句不花能量'}</p>
      <p className={styles.locked}>
        <Icon name="lock" size={11} />
        已锁定
      </p>
      <i className={styles.bar} />
    </div>
  )
}
