/*
 * Renders the short texts of an agent: its tags, the author's message and the greeting. They are
 * plain views of what they are given.
 */
import { haptic } from '@/platform/phone'
import type { AgentDetail } from '@/shared/agents'
import { Icon } from '@/ui/Icon'
import styles from './AgentWordSections.module.css'

/**
 * The tag itself is the key, so the list must not contain a tag twice.
 */
export const TagCloud = ({ tags }: { tags: readonly string[] }) => (
  <ul className={styles.tags}>
    {tags.map((tag) => (
      <li key={tag}># {tag}</li>
    ))}
  </ul>
)

/** The author's message to visitors. */
export function AuthorGuide({ detail }: { detail: AgentDetail }) {
  // A motto of nothing but spaces counts as empty: the placeholder appears, and the line naming
  // the author is left out.
  const guide = detail.motto.trim()
  return (
    <div className={`${styles.box} ${styles.guide}`}>
      <span className={styles.quote}>
        <Icon name="format_quote" size={18} />
      </span>
      <div className={styles.words}>
        <p data-empty={guide ? undefined : ''}>{guide || '作者暂未留下导语'}</p>
        {guide && <p className={styles.from}>来自 {detail.authorName}</p>}
      </div>
    </div>
  )
}

/**
 * The feedback comes on touch, not on a click, as the box has no action.
 */
export const Greeting = ({ text }: { text: string }) => (
  <div className={`${styles.box} ${styles.greeting}`} onPointerDown={() => haptic('selection')}>
    <p>{text}</p>
    <Icon name="format_quote" size={18} color="var(--text-dim)" />
  </div>
)
