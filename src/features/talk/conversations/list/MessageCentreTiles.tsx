/*
 * Shows a bar of tiles that lead to the notice pages. The texts, colours and destinations come
 * from one table, and the badges follow the shared notice counts, so a change of these counts
 * redraws the tiles. A tap marks the category as seen and opens its page.
 */
import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { type NoticeCategory, noticeCounts } from '@/features/notices/systemNotices'
import { haptic } from '@/platform/phone'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { UnreadCountBadge } from '@/ui/UnreadCountBadge'
import styles from './MessageCentreTiles.module.css'

/**
 * `as const` keeps each category as a literal type, and `satisfies` still checks it against
 * `NoticeCategory` and the icon names. A misspelt category or icon therefore fails to compile.
 */
const TILES = [
  { category: 'system', label: '系统消息', icon: 'notifications_active', tint: '#38bdf8', location: '/systemMessage' },
  { category: 'likes', label: '点赞', icon: 'favorite', tint: 'var(--rose)', location: '/likeListPage' },
  { category: 'comments', label: '评论', icon: 'forum', tint: 'var(--accent)', location: '/commentNoticePage' },
  { category: 'follows', label: '关注', icon: 'people_alt', tint: 'var(--mint)', location: '/followNoticePage' },
] as const satisfies { category: NoticeCategory; label: string; icon: IconName; tint: string; location: string }[]

/** Links to the four kinds of notices, with their unread counts. */
export function MessageCentreTiles() {
  const counts = useHolder(noticeCounts.state)
  return (
    <nav className={styles.tiles}>
      {TILES.map(({ category, label, icon, tint, location }) => (
        <Tappable
          key={category}
          className={styles.tile}
          onTap={() => {
            // Isn't awaited, so the page opens without waiting for the service.
            void noticeCounts.markNoticeCategorySeen(category)
            haptic('light')
            void router.push(location)
          }}
        >
          <span className={styles.icon} style={{ '--tint': tint } as CSSProperties}>
            <Icon name={icon} size={22} />
            <span className={styles.count}>
              <UnreadCountBadge count={counts[category]} height={17} border="var(--surface)" />
            </span>
          </span>
          <span className={styles.label}>{label}</span>
        </Tappable>
      ))}
    </nav>
  )
}
