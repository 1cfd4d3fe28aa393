/*
 * The parts at the top of the discover page: a search entry, the title of the stories tab and a
 * row of shortcuts. They hold no state. Search and shortcuts push their own routes, while the
 * button for the user's own stories leaves this to the page, which has work to do after the
 * return.
 */
import type { CSSProperties } from 'react'
import { type AppLocation, router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './DiscoverHeader.module.css'

/** Looks like a text field, but opens the search page. */
export const SearchEntry = () => (
  <Tappable className={styles.search} onTap={() => void router.push('/searchPage')}>
    <Icon name="search" size={20} />
    搜索智能体、玩家...
  </Tappable>
)

export const StoriesTitle = ({ onOwnStories }: { onOwnStories: () => void }) => (
  <>
    <h1 className={styles.title}>故事</h1>
    <Tappable className={styles.own} onTap={onOwnStories}>
      <Icon name="auto_stories" size={18} />
      我的故事
    </Tappable>
  </>
)

/**
 * The location is both the target and the React key, so two entries can't share one. The color can
 * be any CSS color, including a variable of the theme.
 */
const ENTRIES: readonly { icon: IconName; title: string; note: string; color: string; location: AppLocation }[] = [
  { icon: 'leaderboard', title: '排行榜', note: '热门', color: 'var(--gold)', location: '/rank' },
  { icon: 'calendar_today', title: '每日签到', note: '奖励', color: 'var(--accent)', location: '/energyPage' },
  { icon: 'auto_awesome', title: '许愿', note: '提建议', color: 'var(--rose)', location: '/featureWishes' },
]

/**
 * Each entry hands its color to the style sheet as the custom property --entry. The cast is needed
 * because CSSProperties doesn't know custom properties.
 */
export const QuickEntryRow = () => (
  <nav className={styles.entries}>
    {ENTRIES.map(({ icon, title, note, color, location }) => (
      <Tappable
        key={location}
        className={styles.entry}
        style={{ '--entry': color } as CSSProperties}
        onTap={() => void router.push(location)}
      >
        <span className={styles.top}>
          <span className={styles.emblem}>
            <Icon name={icon} size={18} />
          </span>
          <span className={styles.note}>{note}</span>
        </span>
        <span className={styles.name}>{title}</span>
      </Tappable>
    ))}
  </nav>
)
