/*
 * Builds the sheet for a safety notice. The notice brings its own title and text, and its type
 * adds the icon and color. A hotline button appears only if the notice has a number, and the
 * button for an emergency contact only if the notice asks for it. Dialing leaves the sheet open,
 * while the other two buttons hand over to the callbacks.
 */
import type { CSSProperties } from 'react'
import type { SafetyNotice } from '@/core/accountWarnings'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet } from '@/ui/sheets'
import { dialHotline } from './dialHotline'
import styles from './warnings.module.css'

/**
 * Must cover each notice type, since the sheet reads the entry without a fallback.
 */
const LOOKS: Record<SafetyNotice['type'], { icon: IconName; color: string }> = {
  crisis: { icon: 'favorite', color: 'var(--rose)' },
  minor: { icon: 'shield_moon', color: 'var(--accent)' },
}

interface SafetyNoticeSheetProps {
  notice: SafetyNotice
  onClose: () => void
  /**
   * The sheet doesn't call `onClose` as well, so this callback has to close it before it leads to
   * another page.
   */
  onAddContact: () => void
}

export function SafetyNoticeSheet({ notice, onClose, onAddContact }: SafetyNoticeSheetProps) {
  const { title, text, hotline, showEmergencyContact } = notice
  const { icon, color } = LOOKS[notice.type]
  // The color goes to the stylesheet as the custom property `--kind`. React's style type doesn't
  // know such names, hence the cast.
  return (
    <AppBottomSheet testId="safety-notice-sheet">
      <div className={styles.content} style={{ '--kind': color } as CSSProperties}>
        <span className={styles.emblem}>
          <Icon name={icon} size={28} />
        </span>
        <h2 className={styles.title} data-testid="safety-notice-title">
          {title}
        </h2>
        <p className={styles.message} data-testid="safety-notice-text">
          {text}
        </p>
        {hotline && (
          <button
            type="button"
            className={styles.hotline}
            data-testid="safety-notice-hotline"
            onClick={() => void dialHotline(hotline)}
          >
            <Icon name="call" />
            <span className={styles.number}>
              <span>心理援助热线（24 小时）</span>
              <strong>{hotline}</strong>
            </span>
            <span className={styles.dial}>点击拨打</span>
          </button>
        )}
        <div className={styles.actions}>
          {showEmergencyContact && (
            <SecondaryButton
              label="添加紧急联系人"
              icon="contact_phone_outlined"
              onTap={onAddContact}
              testId="safety-notice-emergency-contact"
            />
          )}
          <PrimaryButton label="我知道了" onTap={onClose} testId="safety-notice-close" />
        </div>
      </div>
    </AppBottomSheet>
  )
}
