/*
 * Draws the navigation between the three main pages of the messenger. Each page passes the name of
 * its own tab, whose button gets the chosen icon and `aria-current` and ignores taps. A tap on
 * another tab hands its location from the table to the router.
 */
import { router } from '@/core/router'
import { ChatTabDotsPainter } from '@/ui/decorations/lineIcons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './MicroChatTabBar.module.css'

interface Tab {
  readonly label: string
  readonly location: '/dezIV' | '/dezIVContacts' | '/dezIVDynamic'
  readonly icon: IconName
  readonly chosenIcon: IconName
}

/**
 * The buttons appear in the order of these entries. `as const` keeps the literal values and
 * `satisfies` checks them against `Tab`, while the keys become the permitted values of the `tab`
 * property.
 */
const TABS = {
  message: { label: 'vu', location: '/dezIV', icon: 'chat_bubble_outline', chosenIcon: 'chat_bubble' },
  contacts: { label: '通讯录', location: '/dezIVContacts', icon: 'people_outline', chosenIcon: 'people' },
  dynamic: { label: '动态', location: '/dezIVDynamic', icon: 'camera_outlined', chosenIcon: 'camera' },
} as const satisfies Record<string, Tab>

/** The tab bar of the messenger's main pages. A tap replaces the page, so that the back key leaves the messenger. */
export const MicroChatTabBar = ({ tab }: { tab: keyof typeof TABS }) => (
  <nav className={styles.bar} aria-label="微聊">
    {Object.entries<Tab>(TABS).map(([name, { label, location, icon, chosenIcon }]) => (
      <button
        key={name}
        type="button"
        className={styles.tab}
        aria-current={name === tab ? 'page' : undefined}
        onClick={() => name !== tab && router.replace(location)}
      >
        <span className={styles.icon}>
          <Icon name={name === tab ? chosenIcon : icon} size={24} />
          {name === 'message' && name === tab && <ChatTabDotsPainter dotColor="var(--phone-surface)" />}
        </span>
        {label}
      </button>
    ))}
  </nav>
)
