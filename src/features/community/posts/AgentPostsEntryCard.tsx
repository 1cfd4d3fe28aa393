/*
 * Counts an agent's posts and leads to their list or to the composer with this agent preset. The
 * count is fetched again when the user returns from either screen, because posts may have been
 * added or deleted there.
 */
import { asyncHolder, useHolder } from '@/core/holders'
import { router, usePage, usePageHolder } from '@/core/router'
import type { PostAgentRef } from '@/shared/records/references'
import { Icon } from '@/ui/Icon'
import styles from './AgentPostsEntryCard.module.css'
import { fetchAgentPosts } from './api'

/**
 * A missing answer gives undefined instead of an error, which leaves the card hidden.
 */
const countPosts = async (agentId: string) => (await fetchAgentPosts(agentId, 0, 1))?.total

/**
 * Shows on an agent's page how many posts recommend the agent, and lets the user write one. Hidden until the number is
 * loaded.
 */
export function AgentPostsEntryCard({ agent }: { agent: PostAgentRef }) {
  const page = usePage()
  const counted = usePageHolder(() => {
    const holder = asyncHolder(() => countPosts(agent.agentId))
    void holder.ensure()
    return holder
  })
  const count = useHolder(counted.state, ({ value }) => value)
  // Compares with undefined because 0 is a valid count: an agent without posts still gets the
  // card, and with it the button for writing the first one.
  if (count === undefined) return null
  // This page may have been closed by the time the other screen returns, and then there is nothing
  // left to refresh.
  const countAgain = () => page.alive && void counted.refresh()
  return (
    <section className={styles.card} data-testid="agent-posts-entry">
      <button
        type="button"
        className={styles.open}
        onClick={() => void router.push('/agentPosts', agent).then(countAgain)}
      >
        <span className={styles.emblem}>
          <Icon name="dynamic_feed" size={20} />
        </span>
        <span className={styles.words}>
          <b>TA 的帖子 ({count})</b>
          <span>看看大家怎么安利 TA</span>
        </span>
      </button>
      <button
        type="button"
        className={styles.recommend}
        data-testid="agent-posts-recommend"
        onClick={() => void router.push('/createPost', agent).then(countAgain)}
      >
        推荐 TA
      </button>
    </section>
  )
}
