/*
 * Draws the bar with which the user moves between the home tabs. It holds no state: the selected
 * tab and the unread flag come from the parent, and each tap is reported through `onTap`, even one
 * on the selected entry, so the parent decides what happens.
 */
import type { ReactNode } from 'react'
import type { HomeTab } from '@/shared/homeTabs'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './HomeShell.module.css'

/**
 * The phone is an entry but not a tab: `HomeShell` pushes a page for it, so it is never the
 * current one.
 */
export type HomeEntry = HomeTab | 'phone'

interface EntryLook {
  readonly entry: HomeEntry
  readonly label: string
  readonly icon: IconName
  readonly selectedIcon: IconName
}

/**
 * The order here is the order on the bar.
 */
const ENTRIES: readonly EntryLook[] = [
  { entry: 'home', label: '首页', icon: 'home_outlined', selectedIcon: 'home' },
  { entry: 'square', label: '广场', icon: 'explore_outlined', selectedIcon: 'explore' },
  { entry: 'phone', label: 'vu', icon: 'phone_iphone', selectedIcon: 'phone_iphone' },
  { entry: 'messages', label: '消息', icon: 'chat_bubble_outline', selectedIcon: 'chat_bubble' },
  { entry: 'profile', label: '我的', icon: 'person_outline', selectedIcon: 'person' },
]

/** The glowing dot below the selected tab's icon. */
const SelectedTabMark = ({ children }: { children: ReactNode }) => <span className={styles.selected}>{children}</span>

/**
 * The dot contains no text, so the button announces unread messages to screen readers through
 * `aria-description`.
 */
function MessagesTabIcon({ name, isUnread }: { name: IconName; isUnread: boolean }) {
  return (
    <span className={styles.messages}>
      <Icon name={name} size={24} />
      {isUnread && <span className={styles.unread} data-testid="message-unread-dot" />}
    </span>
  )
}

interface HomeShellBarProps {
  current: HomeTab
  isUnread: boolean
  onTap: (entry: HomeEntry) => void
}

export function HomeShellBar({ current, isUnread, onTap }: HomeShellBarProps) {
  // `HomeShellTab` marks the same tab with `data-under-bar`, so the two conditions have to change
  // together.
  return (
    <nav className={styles.bar} data-over-page={current === 'home' || undefined}>
      {ENTRIES.map(({ entry, label, icon, selectedIcon }) => {
        const isSelected = entry === current
        const name = isSelected ? selectedIcon : icon
        // The dot is part of the drawing, so it also stays when the mark is put around the
        // selected icon.
        const drawing =
          entry === 'messages' ? <MessagesTabIcon name={name} isUnread={isUnread} /> : <Icon name={name} size={24} />
        return (
          <button
            key={entry}
            type="button"
            className={styles.entry}
            aria-current={isSelected ? 'page' : undefined}
            aria-description={entry === 'messages' && isUnread ? '有未读消息' : undefined}
            onClick={() => onTap(entry)}
          >
            {isSelected ? <SelectedTabMark>{drawing}</SelectedTabMark> : drawing}
            {label}
          </button>
        )
      })}
    </nav>
  )
}
