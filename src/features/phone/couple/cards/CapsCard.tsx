import { Icon } from '@/ui/Icon'
import styles from './CapsCard.module.css'
import look from './card.module.css'

const SOURCES = [
  { name: '聊天', cap: 20, icon: 'chat_bubble_outline' },
  { name: '赴约', cap: 120, icon: 'event' },
  { name: '信件', cap: 50, icon: 'mail_outline' },
  { name: '游戏', cap: 60, icon: 'sports_esports' },
  { name: '礼物', cap: 60, icon: 'card_giftcard' },
] as const

/** How much intimacy each activity can add per day. */
export const CapsCard = ({ caps }: { caps: Readonly<Record<string, number>> }) => (
  <ul className={`${look.card} ${styles.caps}`}>
    {SOURCES.map(({ name, cap, icon }) => (
      <li key={name} className={styles.row}>
        <Icon name={icon} size={19} color="#ff7ea9" />
        <span className={styles.name}>{name}</span>
        <span className={look.quiet}>每日最多 +{caps[name] ?? cap}</span>
      </li>
    ))}
  </ul>
)
