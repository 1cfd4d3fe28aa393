/*
 * Shows four counts of an author in compact form, with the fan count as a separate prop beside
 * those read from the profile.
 */
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import styles from './AuthorCountsBar.module.css'
import type { AuthorProfile } from './authorProfile'

export function AuthorCountsBar({ profile, fanCount }: { profile: AuthorProfile; fanCount: number }) {
  // `as const` keeps each pair a tuple, so `count` is typed as a number and not as text or number.
  const counts = [
    ['链接量', profile.connectionCount],
    ['智能体', profile.agentCount],
    ['关注', profile.followingCount],
    ['粉丝', fanCount],
  ] as const
  return (
    <dl className={styles.bar}>
      {counts.map(([label, count]) => (
        <div key={label}>
          <dd>{formatCompactCount(count)}</dd>
          <dt>{label}</dt>
        </div>
      ))}
    </dl>
  )
}
