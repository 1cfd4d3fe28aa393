/*
 * Shows a post in full, with pictures that can be opened and buttons to like and comment. Liking
 * goes through spacePosts, and the new state comes back with the post that the page passes in.
 * Commenting is left to the page, which owns the link to the input.
 */
import { useHolder } from '@/core/holders'
import { ActionButton } from '@/ui/buttons'
import { showToast, tellFailure } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { PostPictures } from '../pieces/PostPictures'
import { formatSpaceTime, type SpacePost } from '../spacePost'
import { spacePosts } from '../spacePosts'
import styles from './PostBlock.module.css'
import { WriterAvatar } from './WriterAvatar'

interface PostBlockProps {
  post: SpacePost
  onComment: () => void
  onOpenSpace: (agentId: string) => void
}

/**
 * Leaves out a count of zero: 0 gives only the label, and 3 gives "赞 3".
 */
const withCount = (label: string, count: number) => (count < 1 ? label : `${label} ${count}`)

/** The post at the top of its own page. */
export function PostBlock({ post, onComment, onOpenSpace }: PostBlockProps) {
  // Watched in the shared holder by post id, not kept here, so the busy state isn't lost when this
  // component is mounted anew.
  const isLiking = useHolder(spacePosts.liking, (ids) => ids.has(post.id))
  const like = async () => {
    // The error is caught here so that the renewal below runs after a failure as well as after a
    // success. It also keeps the promise from rejecting, which matters because the button doesn't
    // await it.
    try {
      await spacePosts.toggleLike(post.id)
    } catch (error) {
      tellFailure(error, '点赞失败，请稍后重试', showToast)
    }
    void spacePosts.renew(post.id)
  }
  // Used as the button's label and as its visible text, so the two can't differ.
  const likeLabel = withCount('赞', post.likeCount)
  return (
    <article className={styles.post}>
      <header className={styles.author}>
        <WriterAvatar writer={post.author} size={48} onOpenSpace={onOpenSpace} />
        <span>
          <b>{post.author.name}</b>
          <time>{formatSpaceTime(post.createdAt)}</time>
        </span>
      </header>
      {post.text && <p className={styles.text}>{post.text}</p>}
      <PostPictures images={post.images} canOpen />
      {post.location && (
        <p className={styles.place}>
          <Icon name="location_on" size={15} />
          <span>{post.location}</span>
        </p>
      )}
      <div className={styles.actions}>
        <ActionButton
          label={likeLabel}
          busy={isLiking}
          spinnerSize={16}
          onTap={() => void like()}
          className={styles.action}
          style={{ color: post.isLiked ? 'var(--accent)' : undefined }}
          testId="dynamic-detail-like"
        >
          <Icon name={post.isLiked ? 'thumb_up' : 'thumb_up_outlined'} size={18} />
          <span>{likeLabel}</span>
        </ActionButton>
        <ActionButton label={withCount('评论', post.commentCount)} onTap={onComment} className={styles.action}>
          <Icon name="chat_bubble_outline" size={18} />
          <span>{withCount('评论', post.commentCount)}</span>
        </ActionButton>
      </div>
    </article>
  )
}
