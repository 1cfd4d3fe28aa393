/*
 * Draws a post as a card for lists. It works from the record alone and keeps no state. The counts
 * at the bottom are plain text, so liking and commenting are left to the post's own page. That
 * page is opened by the empty, labelled button at the end of the card; the article itself has no
 * click handler, since it also contains an author link and a menu button with actions of their
 * own.
 */
import { memo } from 'react'
import { router } from '@/core/router'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { AuthorLink } from '@/shared/people/AuthorLink'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { IconButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Age } from '@/ui/text/Age'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { formatMonthDay } from '@/ui/text/times'
import styles from './CommunityPostCard.module.css'
import { PostAgentCard } from './PostAgentCard'
import { PostBadges } from './PostBadges'
import { PostPollBlock } from './PostPollBlock'
import type { CommunityPost } from './post'
import { openPostMenu } from './postMenu'

/**
 * Defined outside the component so that `Age` receives the same object on every render; a literal
 * in the JSX would be a new one each time.
 */
const AGES = { days: 30, date: formatMonthDay }

interface CommunityPostCardProps {
  post: CommunityPost
  /**
   * Replaces the default, which is `post-` followed by the post's id. A list that passes a fixed
   * value gives all its cards the same test id.
   */
  testId?: string
}

/** A post in a list; a tap opens it with its comments. */
export const CommunityPostCard = memo(function CommunityPostCard({ post, testId }: CommunityPostCardProps) {
  // Because of `memo`, the card renders again only if it gets a different `post` object or
  // `testId`. A change to a post therefore has to arrive as a new object; one made in place
  // wouldn't show. Content or a picture address that consists only of spaces counts as missing,
  // but the trimming is just for that check, and the original value is what gets displayed.
  const { postId, authorId, authorName, authorDeleted } = post
  return (
    <article className={styles.card} data-testid={testId ?? `post-${postId}`}>
      <header className={styles.header}>
        <AuthorLink userId={authorId} name={authorName} isLinkable={!authorDeleted} className={styles.author}>
          <FramedAvatar
            src={post.authorAvatarUrl}
            frameId={post.authorFrameKey}
            frameUrl={post.authorFrameUrl}
            size={48}
          />
          <span className={styles.words}>
            <span className={styles.line}>
              <b className={styles.name}>{authorName}</b>
              <PostBadges post={post} />
            </span>
            {post.authorTitle && <TitleBadge title={post.authorTitle} compact />}
            <Age time={post.createdAt} words={AGES} className={styles.time} />
          </span>
        </AuthorLink>
        <span className={styles.more}>
          <IconButton
            icon="more_horiz"
            label="更多"
            size={20}
            testId={`post-more-${postId}`}
            onTap={() => void openPostMenu(post)}
          />
        </span>
      </header>
      {post.content.trim() && <p className={styles.content}>{post.content}</p>}
      {post.poll && <PostPollBlock postId={postId} poll={post.poll} />}
      {post.contentUrl?.trim() && (
        <CachedImageView
          src={post.contentUrl}
          variant="medium"
          height={200}
          className={styles.picture}
          errorView={<Icon name="broken_image" size={28} color="var(--text-dim)" />}
        />
      )}
      {post.agent && <PostAgentCard agent={post.agent} />}
      <footer className={styles.counts}>
        <Count icon="favorite_border" text={formatCompactCount(post.likeCount)} />
        <Count icon="chat_bubble_outline" text={formatCompactCount(post.commentCount)} />
        <Count icon="share" text="分享" />
      </footer>
      <button
        type="button"
        className={styles.open}
        aria-label={`查看${authorName}的帖子`}
        onClick={() => void router.push('/communityComment', postId)}
      />
    </article>
  )
})

/**
 * Takes finished text instead of a number, so that the share entry can show a word where the
 * others show a formatted count.
 */
const Count = ({ icon, text }: { icon: IconName; text: string }) => (
  <span className={styles.count}>
    <Icon name={icon} size={16} />
    {text}
  </span>
)
