/*
 * Draws one story as a tappable cover with the number of roles, title, introduction, author and
 * play count on top, and opens the story's page on a tap. The id is encoded so that a character
 * such as "/" stays within the one path segment of `/stories/:storyId`. Play counts are shortened,
 * for example 12345 to "1.2万".
 */
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './StoryCard.module.css'
import { StoryCover } from './StoryCover'
import { formatStoryCount, type StorySummary } from './storySummary'

/** A story in a grid. It fills its cell. */
export function StoryCard({ story }: { story: StorySummary }) {
  const { storyId, title, introduction, authorName } = story
  return (
    <Tappable className={styles.card} onTap={() => void router.push(`/stories/${encodeURIComponent(storyId)}`)}>
      <StoryCover src={story.coverUrl} />
      <span className={styles.shade} />
      <span className={styles.roles}>{story.participantCount} 位角色</span>
      <span className={styles.words}>
        <span className={styles.title}>{title}</span>
        <span className={styles.introduction}>{introduction}</span>
        <span className={styles.foot}>
          <span className={styles.author}>{authorName}</span>
          <Icon name="menu_book_outlined" size={12} />
          {formatStoryCount(story.playCount)}
        </span>
      </span>
    </Tappable>
  )
}
