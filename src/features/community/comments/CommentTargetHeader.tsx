/*
 * Draws the card at the head of the comment page: picture, name, kind and introduction of the
 * target.
 */
import { CachedImageView } from '@/ui/media/CachedImageView'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import styles from './CommentTargetHeader.module.css'
import type { CommentTargetSummary } from './targetSummary'

/**
 * The type is compared without regard to case: 'STORY' and 'story' both give 故事, anything else
 * gives AI. An empty introduction leaves no paragraph.
 */
export const CommentTargetHeader = ({ summary, type }: { summary: CommentTargetSummary; type: string }) => (
  <header className={styles.card}>
    <CachedImageView src={summary.avatarUrl} variant="thumb" width={52} height={52} className={styles.picture} />
    <div className={styles.words}>
      <h2>
        <span>{summary.name}</span>
        <i>{type.toLowerCase() === 'story' ? '故事' : 'AI'}</i>
      </h2>
      {summary.introduction && <p>{stripHtmlMarkup(summary.introduction)}</p>}
    </div>
  </header>
)
