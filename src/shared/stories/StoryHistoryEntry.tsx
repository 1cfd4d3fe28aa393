/*
 * Shows a shortcut to the played stories once the service has reported at least one.
 */
import { asyncHolder, useFreshlyLoaded } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { fetchHasPlayedStories } from './api'
import styles from './StoryHistoryEntry.module.css'

/**
 * Created once for the module, not per mount, so the entry finds the same holder when it is shown
 * again.
 */
const hasPlayedStories = perUser(() => asyncHolder(fetchHasPlayedStories))

/** Leads to the stories that the user has played. Only shown if there are any. */
export function StoryHistoryEntry() {
  const { value: hasPlayed } = useFreshlyLoaded(hasPlayedStories)
  // A missing answer is treated like "no", so the entry takes no space until a positive answer is
  // there.
  if (!hasPlayed) return null
  return (
    <Tappable
      className={styles.entry}
      label="我聊过的故事，继续上次进度"
      testId="story_history_shortcut"
      onTap={() => void router.push('/stories/history')}
    >
      <span className={styles.emblem}>
        <Icon name="history" size={22} />
      </span>
      <span className={styles.words}>
        <span className={styles.title}>我聊过的故事</span>
        <span className={styles.note}>继续上次进度</span>
      </span>
      <Icon name="chevron_right" size={22} />
    </Tappable>
  )
}
