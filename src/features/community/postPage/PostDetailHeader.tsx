/*
 * Draws an opened post above its comments: the author, the content and a row of actions. The
 * post's record comes in as a prop, while the like and follow buttons read the current flag
 * through hooks and only hand them the record's flag. A tap passes the flag on display to
 * `opened`, which requests the opposite. The buttons keep no state of their own, so what they show
 * changes through the hooks or through a new record.
 */
import { countWithFlag, useFlag } from '@/core/flagChanges'
import { PostAgentCard, type PostDetail, PostPollBlock, postLikes, reportPost } from '@/features/community/posts'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { AuthorLink } from '@/shared/people/AuthorLink'
import { useFollowing } from '@/shared/people/follow'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { ActionButton, IconButton } from '@/ui/buttons'
import { showSnack } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { Spinner } from '@/ui/Spinner'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { formatCommentAge } from '@/ui/text/times'
import type { OpenedPost } from './openedPost'
import styles from './PostDetailHeader.module.css'

/**
 * `opened.post` is a holder that may not have a value yet, so the loaded record is passed
 * separately. The page renders this header only once it has one.
 */
interface PostDetailHeaderProps {
  opened: OpenedPost
  post: PostDetail
}

export function PostDetailHeader({ opened, post }: PostDetailHeaderProps) {
  // If the author's account is deleted, the name and avatar stay, but the link, frame, title and
  // follow button go. The user's own post has no follow button either, and offers deleting where
  // other posts offer reporting.
  const { authorId, authorName, authorDeleted, isSelf, contentUrl } = post
  return (
    <article className={styles.card}>
      <header className={styles.author}>
        <AuthorLink userId={authorId} name={authorName} isLinkable={!authorDeleted} className={styles.link}>
          <FramedAvatar
            src={post.authorAvatarUrl}
            frameId={authorDeleted ? '' : post.authorFrameKey}
            frameUrl={authorDeleted ? '' : post.authorFrameUrl}
            size={50}
          />
          <span className={styles.who}>
            <span className={styles.line}>
              <b>{authorName}</b>
              {authorDeleted ? (
                <i className={styles.gone}>已注销</i>
              ) : (
                post.authorTitle && <TitleBadge title={post.authorTitle} compact />
              )}
            </span>
            <time>{formatCommentAge(post.createdAt)}</time>
          </span>
        </AuthorLink>
        {isSelf ? (
          <IconButton icon="delete_outline" label="删除帖子" size={20} onTap={() => void opened.remove()} />
        ) : (
          <IconButton icon="flag_outlined" label="举报帖子" size={20} onTap={() => void reportPost(post)} />
        )}
        {!isSelf && !authorDeleted && <FollowButton opened={opened} post={post} />}
      </header>
      {post.content.trim() && <p className={styles.content}>{post.content}</p>}
      {post.poll && <PostPollBlock postId={post.postId} poll={post.poll} />}
      {contentUrl && <PostPicture src={contentUrl} />}
      {post.agent && <PostAgentCard agent={post.agent} />}
      <footer className={styles.actions}>
        <LikeAction opened={opened} post={post} />
        <span className={styles.action}>
          <Icon name="chat_bubble_outline" size={20} />
          {formatCompactCount(post.commentCount)}
        </span>
        <button
          type="button"
          className={`${styles.action} ${styles.last}`}
          onClick={() => showSnack('收藏功能开发中', { seconds: 2 })}
        >
          <Icon name="bookmark_border" size={20} />
          收藏
        </button>
      </footer>
    </article>
  )
}

/**
 * The `following` from the hook, not `post.following`, goes into the tap. The record can be older
 * than the user's last tap, and the request has to reverse what the button showed.
 */
function FollowButton({ opened, post }: PostDetailHeaderProps) {
  const { following, busy } = useFollowing(post.authorId, post.following)
  return (
    <ActionButton
      label={following ? '已关注' : '关注'}
      className={following ? `${styles.follow} ${styles.followed}` : styles.follow}
      busy={busy}
      spinnerSize={14}
      onTap={() => void opened.toggleFollow(post, following)}
    >
      <span>{following ? '已关注' : '关注'}</span>
    </ActionButton>
  )
}

/**
 * Two flags are in play: `post.liked` belongs to the loaded record and its `likeCount`, while
 * `liked` is the current one. The count needs both, because a recorded count that already includes
 * the user's like must not have it added again. The icon's key changes with the flag, so React
 * mounts a new element instead of updating the old one, and a CSS animation on it would start
 * over.
 */
function LikeAction({ opened, post }: PostDetailHeaderProps) {
  const { on: liked } = useFlag(postLikes, post.postId, post.liked)
  return (
    <button
      type="button"
      className={styles.action}
      aria-label="赞"
      aria-pressed={liked}
      data-testid="post-like"
      onClick={() => void opened.toggleLike(post, liked)}
    >
      <Icon key={`${liked}`} name={liked ? 'favorite' : 'favorite_border'} size={20} className={styles.heart} />
      {formatCompactCount(countWithFlag(post.likeCount, post.liked, liked))}
    </button>
  )
}

/**
 * The page shows the medium variant, while the viewer gets the bare address without a variant. The
 * viewer expects a list and a starting index, hence the list with a single picture and the 0.
 */
const PostPicture = ({ src }: { src: string }) => (
  <button
    type="button"
    className={styles.picture}
    aria-label="查看图片"
    onClick={() => void openImageViewer([src], 0, { zoom: { min: 0.8, max: 4 }, position: 'none' })}
  >
    <CachedImageView
      src={src}
      variant="medium"
      eager
      placeholder={<Spinner size={24} />}
      errorView={<Icon name="broken_image" size={32} color="var(--text-dim)" />}
    />
  </button>
)
