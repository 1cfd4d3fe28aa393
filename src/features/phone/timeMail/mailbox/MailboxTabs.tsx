/*
 * Draws the two folder tabs of the mailbox, with the number of letters in each and an unread badge
 * for the inbox. The chosen folder belongs to the caller: a tap is only reported through
 * `onSelect`, and the tab changes when `folder` does.
 */
import { Icon, type IconName } from '@/ui/Icon'
import { UnreadCountBadge } from '@/ui/UnreadCountBadge'
import type { MailFolder } from '../api'
import type { TimeMailHome } from '../postOffice'
import styles from './MailboxTabs.module.css'

interface MailboxTabsProps {
  folder: MailFolder
  home?: TimeMailHome
  onSelect?: (folder: MailFolder) => void
}

/** Without `home`, the tabs are only a placeholder. */
export function MailboxTabs({ folder, home, onSelect }: MailboxTabsProps) {
  // A count of 0 is shown, but a missing one is left out, so the placeholder has no numbers.
  // Without `onSelect` the buttons are disabled.
  const draw = (own: MailFolder, icon: IconName, label: string, count?: number, unread = 0) => (
    <button
      type="button"
      role="tab"
      className={styles.tab}
      aria-selected={folder === own}
      disabled={!onSelect}
      data-testid={`folder-${own}`}
      onClick={() => onSelect?.(own)}
    >
      <Icon name={icon} size={18} />
      <span>{label}</span>
      {count !== undefined && <small>{count}</small>}
      <UnreadCountBadge count={unread} />
    </button>
  )
  return (
    <div role="tablist" className={styles.tabs} aria-label="信箱">
      {draw('INBOX', 'markunread_mailbox', '收件箱', home?.inboxCount, home?.unreadCount)}
      {draw('SENT', 'forward_to_inbox', '已寄出', home?.sentCount)}
    </div>
  )
}
