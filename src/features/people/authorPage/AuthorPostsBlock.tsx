/*
 * Shows a short list of the author's posts with a button that opens the full list. The posts come
 * from the shared `VisitedAuthor`, which starts loading them when it is created, so this block
 * requests nothing itself. Tapping a row opens that post's comment page.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import type { CommunityPost } from '@/features/community/posts'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { formatAge, formatMonthDay } from '@/ui/text/times'
import styles from './AuthorPostsBlock.module.css'
import type { VisitedAuthor } from './visitedAuthor'

const AGES = { days: 30, date: formatMonthDay }

interface AuthorPostsBlockProps {
  author: VisitedAuthor
  authorId: string
  name: string
}

/** The author's newest posts. Hidden if there are none or if they can't be loaded. */
export function AuthorPostsBlock({ author, authorId, name }: AuthorPostsBlockProps) {
  // Selects just the items; loading and errors aren't looked at, so an unfinished or failed first
  // load gives the same empty list as an author without posts.
  const posts = useHolder(author.posts.state, ({ items }) => items)
  if (posts.length === 0) return null
  // An empty name would leave a title starting with a bare particle, so a neutral title is used
  // instead.
  const openAll = () => void router.push('/userPosts', { authorId, title: name ? `${name} 的帖子` : 'TA 的帖子' })
  return (
    <section className={styles.block}>
      <header>
        <h2>TA 的帖子</h2>
        <TextButton label="查看全部" height={36} testId="author-posts-all" onTap={openAll} />
      </header>
      {posts.map((post) => (
        <PostRow key={post.postId} post={post} />
      ))}
    </section>
  )
}

/**
 * Content that is blank after trimming gets a picture label, so the row never lacks text to tap
 * on.
 */
const PostRow = ({ post }: { post: CommunityPost }) => (
  <button
    type="button"
    className={styles.post}
    data-testid={`author-post-${post.postId}`}
    onClick={() => void router.push('/communityComment', post.postId)}
  >
    <span className={styles.content}>{post.content.trim() || '[图片]'}</span>
    <span className={styles.facts}>
      <span>{formatAge(post.createdAt, AGES)}</span>
      <Icon name="favorite_border" size={13} />
      {formatCompactCount(post.likeCount)}
      <Icon name="chat_bubble_outline" size={13} />
      {formatCompactCount(post.commentCount)}
    </span>
  </button>
)
