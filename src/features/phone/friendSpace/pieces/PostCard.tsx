/*
 * Draws a post as a card for lists and offers the actions that lists need for it. The card keeps
 * no state: it shows the post that it gets, and changes go by id through spacePosts. A tap on the
 * content opens the post's own page. The menu, the action buttons and the reactions lie outside
 * that tap area, so tapping them doesn't open the post.
 */
import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { showToast, tellFailure } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { formatAge } from '@/ui/text/times'
import type { SpaceComment, SpacePost } from '../spacePost'
import { spacePosts } from '../spacePosts'
import styles from './PostCard.module.css'
import { PostPictures } from './PostPictures'
import { Reactions } from './Reactions'
import { SpaceAvatar } from './SpaceAvatar'

interface PostCardProps {
  post: SpacePost
  /**
   * The card shows this and doesn't read post.author, so a list can pass another name or picture.
   */
  author: Pick<SpacePost['author'], 'name' | 'avatarUrl'>
  /** shown below the author's name */
  line: string
  /** formats the date, which replaces the age after a week */
  date: (time: Date) => string
  /** shown if the time can't be read */
  undated?: string
  /** the color of pictures that can't be loaded */
  accent?: string
  /** a button in the upper corner */
  menu?: ReactNode
  /** buttons below the post */
  actions: ReactNode
  /**
   * Passed on to Reactions. Without it, the comments get no tap handler.
   */
  onReply?: (comment: SpaceComment) => void
}

export async function openSpacePost(id: string) {
  await router.push('/dezIVDynamicDetail', { dynamic_id: id })
  // Starts once the push has resolved, and the caller doesn't wait for it.
  void spacePosts.renew(id)
}

/** Returns whether the post is liked now, or undefined if the request has failed. */
export async function toggleSpaceLike(id: string): Promise<boolean | undefined> {
  // Errors end here as a toast, so callers only need to handle the undefined result.
  try {
    await spacePosts.toggleLike(id)
    // Read from the holder after the request, not worked out from the old value. It is also
    // undefined if the holder doesn't have the post.
    return spacePosts.state.get().get(id)?.isLiked
  } catch (error) {
    tellFailure(error, '操作失败，请重试', showToast)
    // A request that failed here may still have reached the service, so the old like state can't
    // be relied on.
    void spacePosts.renew(id)
    return undefined
  }
}

/**
 * The badge on the avatar and the label beside the name depend on post.isMine, not on author, so
 * they stay right when a list passes another author.
 */
export const PostCard = ({ post, author, line, date, undated, accent, menu, actions, onReply }: PostCardProps) => (
  <article className={styles.card} data-testid="space-post">
    {menu && <span className={styles.menu}>{menu}</span>}
    <Tappable className={styles.content} onTap={() => void openSpacePost(post.id)}>
      <span className={styles.author} data-menu={menu ? '' : undefined}>
        <span className={styles.avatar}>
          <SpaceAvatar writer={author} size={46} />
          {post.isMine && (
            <i>
              <Icon name="person" size={11} />
            </i>
          )}
        </span>
        <span className={styles.names}>
          <span>
            <b>{author.name}</b>
            {post.isMine && <em>自己</em>}
          </span>
          <span>{line}</span>
        </span>
      </span>
      {post.text && <span className={styles.text}>{post.text}</span>}
      <PostPictures images={post.images} accent={accent} />
      <span className={styles.foot}>
        {post.createdAt ? formatAge(post.createdAt, { days: 7, yesterday: true, date }) : undated}
        {post.location && (
          <>
            <i />
            <span>{post.location}</span>
          </>
        )}
      </span>
    </Tappable>
    <div className={styles.actions}>{actions}</div>
    <Reactions post={post} onReply={onReply} />
  </article>
)

interface ActionChipProps {
  icon: IconName
  label: string
  onTap: () => void
}

export const ActionChip = ({ icon, label, onTap }: ActionChipProps) => (
  <button type="button" className={styles.chip} onClick={onTap}>
    <Icon name={icon} size={16} />
    {label}
  </button>
)

interface LikeChipProps {
  isLiked: boolean
  label?: string
  onTap: () => void
}

/**
 * Doesn't flip by itself on a tap. The look changes only when the caller passes a new isLiked.
 */
export const LikeChip = ({ isLiked, label = '赞', onTap }: LikeChipProps) => (
  <button type="button" className={styles.chip} aria-pressed={isLiked} onClick={onTap}>
    <Icon name={isLiked ? 'thumb_up' : 'thumb_up_outlined'} size={16} />
    {label}
  </button>
)
