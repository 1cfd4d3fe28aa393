/*
 * Builds the sheet that explains why chatting is refused. The kind of the restriction selects the
 * title, icon and color from a fixed table, while the message comes from the restriction itself.
 * Only a suspended chat adds the expected end, the reason and the note on how to object, and the
 * first two are left out when they are missing. The button just calls `onClose`, so whoever opens
 * the sheet has to close it there.
 */
import type { ChatRestriction, RestrictionKind } from '@/core/accountWarnings'
import { PrimaryButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet } from '@/ui/sheets'
import { formatClockTime, formatFullDate } from '@/ui/text/times'
import styles from './warnings.module.css'

/**
 * Typed as a full record, so a new kind doesn't compile until it has a look here.
 */
const LOOKS: Record<RestrictionKind, { title: string; icon: IconName; color: string }> = {
  chatSuspended: { title: '聊天功能已暂停', icon: 'pause_circle_outline', color: 'var(--warning)' },
  youthModeBlocked: { title: '青少年模式', icon: 'shield_outlined', color: 'var(--accent-light)' },
}

const formatRestrictionUntil = (time: Date): string => `${formatFullDate(time)} ${formatClockTime(time)}`

export function RestrictionSheet({ restriction, onClose }: { restriction: ChatRestriction; onClose: () => void }) {
  const { kind, message, suspendedUntil, reason } = restriction
  const { title, icon, color } = LOOKS[kind]
  return (
    <AppBottomSheet testId="account-restriction-sheet">
      <div className={styles.content}>
        <Icon name={icon} size={44} color={color} />
        <h2 className={styles.title}>{title}</h2>
        <p className={styles.message} data-testid="account-restriction-message">
          {message}
        </p>
        {kind === 'chatSuspended' && (
          <>
            {suspendedUntil && (
              <p className={styles.until} data-testid="account-restriction-until">
                预计 {formatRestrictionUntil(suspendedUntil)} 恢复
              </p>
            )}
            {reason && <p className={styles.note}>原因：{reason}</p>}
            <p className={styles.note}>
              暂停期间可以正常浏览，到期后自动恢复。如有异议，可在「我的-设置-联系我们」反馈。
            </p>
          </>
        )}
        <div className={styles.actions}>
          <PrimaryButton label="我知道了" onTap={onClose} testId="account-restriction-close" />
        </div>
      </div>
    </AppBottomSheet>
  )
}
