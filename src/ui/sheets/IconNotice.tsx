import type { CSSProperties } from 'react'
import { SecondaryButton } from '../buttons'
import { Icon, type IconName } from '../Icon'
import { AppBottomSheet } from './AppBottomSheet'
import confirm from './ConfirmSheet.module.css'
import styles from './IconNotice.module.css'
import { showAppSheet } from './open'

export interface IconNoticeProps {
  icon: IconName
  accent: string
  title: string
  message: string
  /** the button that solves the problem */
  actionLabel: string
  testId?: string
}

/** Explains why something isn't possible now, and offers a solution. True when the user accepts it. */
export async function showIconNotice(notice: IconNoticeProps): Promise<boolean> {
  const { icon, accent, title, message, actionLabel, testId } = notice
  const answer = await showAppSheet<boolean>(({ close }) => (
    <AppBottomSheet floating padding="8px 20px 16px" testId={testId}>
      <div
        className={confirm.question}
        style={
          { '--accent': accent, '--accent-tint': `color-mix(in srgb, ${accent} 18%, transparent)` } as CSSProperties
        }
      >
        <span className={confirm.emblem}>
          <Icon name={icon} size={24} />
        </span>
        <h2 className={confirm.title}>{title}</h2>
        <p className={confirm.message}>{message}</p>
      </div>
      <div className={confirm.buttons}>
        <SecondaryButton label="稍后再说" height={46} onTap={() => close(false)} />
        <button type="button" className={styles.action} style={{ background: accent }} onClick={() => close(true)}>
          {actionLabel}
          <Icon name="arrow_forward" size={17} />
        </button>
      </div>
    </AppBottomSheet>
  ))
  return answer === true
}
