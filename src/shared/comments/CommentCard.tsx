/*
 * Shows a comment with its replies, attachments, like button and menu. The thread comes in through
 * props, while the things that cards have in common, such as the highlighted id, the closed state
 * and the list, come from the comment scene. The components keep no state of their own: taps are
 * passed to the list or to the shared comment actions. A button behind the content of a card takes
 * the taps that start a reply, so links, menus and likes can keep their own.
 */
import { memo } from 'react'
import { AuthorLink } from '@/shared/people/AuthorLink'
import { SharedChatCard } from '@/shared/sharedRecord'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { Spinner } from '@/ui/Spinner'
import { type SheetAction, showPopupMenu } from '@/ui/sheets'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { formatCommentAge } from '@/ui/text/times'
import { useLongPress } from '@/ui/useLongPress'
import styles from './CommentCard.module.css'
import { CommenterAvatar } from './CommenterAvatar'
import type { CommentRecord, CommentThread } from './comment'
import { confirmAndDeleteComment, mayDelete, openCommentActions, pinFromMenu, replyTargetOf } from './commentActions'
import { useCommentScene } from './commentScene'

/**
 * How many replies a collapsed thread shows. Threads with no more than this get no pills to expand
 * or collapse them.
 */
const REPLIES_SHOWN = 3
const ZOOM = { min: 0.8, max: 4 }

interface CommentCardProps {
  thread: CommentThread
  /** True for the pinned comment above all others. */
  isOnTop?: boolean
}

/** A comment with its replies. A tap starts a reply, a long press opens a menu. */
export const CommentCard = memo(function CommentCard({ thread, isOnTop }: CommentCardProps) {
  // Read through a hook and not passed as a prop, so `memo` compares only `thread` and `isOnTop`.
  // A changed thread must therefore be a new object to be sure of a new render.
  const scene = useCommentScene()
  const { comment, total } = thread
  const { id, author, content, pendingReview } = comment
  // The pin note depends on `isOnTop` and not on `comment.pinned`. Authors with a deleted account
  // keep their name and avatar, but lose the link and the title.
  return (
    <article
      className={styles.card}
      data-comment={id}
      data-on-top={isOnTop ? '' : undefined}
      data-highlighted={scene.highlightedId === id ? '' : undefined}
    >
      <PressArea comment={comment} />
      {isOnTop && (
        <p className={styles.note}>
          <Icon name="push_pin" size={13} />
          置顶评论
        </p>
      )}
      {pendingReview && (
        <p className={styles.note}>
          <Icon name="schedule" size={13} />
          审核中，通过后其他人才能看到
        </p>
      )}
      <header className={styles.header}>
        <AuthorLink
          userId={author.userId}
          name={author.displayName}
          isLinkable={!author.deleted}
          className={styles.link}
        >
          <CommenterAvatar author={author} size={36} />
          <span className={styles.who}>
            <NameLine comment={comment} />
            {author.title && !author.deleted && <TitleBadge title={author.title} compact />}
            <time className={styles.time}>{formatCommentAge(comment.createdAt)}</time>
          </span>
        </AuthorLink>
        <CommentMenu comment={comment} />
      </header>
      {content && <p className={styles.content}>{content}</p>}
      <Attachments comment={comment} size={200} />
      <footer className={styles.footer}>
        <Icon name="chat_bubble_outline" size={16} />
        {total > 0 && total}
        <LikeButton comment={comment} size={18} />
      </footer>
      {total > 0 && <Replies thread={thread} />}
    </article>
  )
})

/** Covers the whole card, below everything that has its own function. */
function PressArea({ comment }: { comment: CommentRecord }) {
  const scene = useCommentScene()
  // These handlers are spread after `onClick` on the button, so an `onClick` among them would
  // replace `reply`.
  const press = useLongPress(() => void openCommentActions(comment, scene))
  // In a closed scene a tap does nothing and the label no longer offers a reply, but a long press
  // still opens the actions.
  const reply = () => {
    if (!scene.closed) scene.onReply(replyTargetOf(comment))
  }
  const name = comment.author.displayName
  return (
    <button
      type="button"
      className={styles.press}
      aria-label={scene.closed ? `${name}的评论` : `回复${name}`}
      onClick={reply}
      {...press}
    />
  )
}

/**
 * The tag for the user's own comments is left out below articles. A deleted account shows neither
 * the author tag nor its label, only the tag that says it is gone.
 */
function NameLine({ comment }: { comment: CommentRecord }) {
  const { targetAuthorId, list } = useCommentScene()
  const { author, byAuthor, own } = comment
  // Either `byAuthor` or a matching user id is enough. The check for an empty id matters, because
  // a comment without a user id would otherwise match a target whose author id is empty too.
  const isAuthor = !author.deleted && (byAuthor || (author.userId !== '' && author.userId === targetAuthorId))
  return (
    <span className={styles.names}>
      <b className={styles.name} data-author={isAuthor ? '' : undefined}>
        {author.displayName}
      </b>
      {isAuthor && <i className={`${styles.tag} ${styles.authorTag}`}>作者</i>}
      {author.deleted && <i className={`${styles.tag} ${styles.goneTag}`}>已注销</i>}
      {own && list.target.type !== 'article' && <i className={styles.tag}>我</i>}
      {author.label && !author.deleted && <i className={styles.tag}>{author.label}</i>}
    </span>
  )
}

/**
 * Collects the actions that are allowed for this comment before it renders anything, so a comment
 * without any has no menu button instead of an empty menu.
 */
function CommentMenu({ comment }: { comment: CommentRecord }) {
  const scene = useCommentScene()
  const actions: SheetAction<'pin' | 'unpin' | 'delete'>[] = []
  // Pinning needs both the comment's permission and an open scene. The label and value depend on
  // the present state, so only one of the two pin actions is offered.
  if (comment.canPin && !scene.closed)
    actions.push(
      comment.pinned
        ? { label: '取消置顶', value: 'unpin', icon: 'push_pin_outlined' }
        : { label: '置顶评论', value: 'pin', icon: 'push_pin' },
    )
  // `mayDelete` gets the scene as well and decides alone, so the closed state isn't checked here.
  if (mayDelete(comment, scene))
    actions.push({ label: '删除评论', value: 'delete', icon: 'delete_outline', destructive: true })
  if (actions.length === 0) return null
  // Takes the element and not the event, because React sets `event.currentTarget` only while the
  // event is being handled, and the menu is awaited.
  const open = async (button: Element) => {
    const action = await showPopupMenu(button, actions)
    // Without a chosen action nothing happens. In the other branch only the two pin actions are
    // left, so false means unpin.
    if (action === 'delete') await confirmAndDeleteComment(comment, scene)
    else if (action) await pinFromMenu(comment, action === 'pin', scene)
  }
  return (
    <button
      type="button"
      className={styles.menu}
      aria-label="更多"
      aria-haspopup="menu"
      data-testid={`comment-menu-${comment.id}`}
      onClick={(event) => void open(event.currentTarget)}
    >
      <Icon name="more_horiz" size={18} />
    </button>
  )
}

/**
 * `size` is the picture's width and height in pixels: 200 in a comment and 100 in a reply. The
 * icon for a failed picture is a fifth of that, so 40 or 20.
 */
function Attachments({ comment, size }: { comment: CommentRecord; size: number }) {
  const { list, targetName, targetAvatarUrl } = useCommentScene()
  const { imageUrl, sharedMessages, shareBackgroundUrl } = comment
  // A shared chat is shown as one with the list's target: its id, type, name and avatar come from
  // there, and only the messages and the background come from the comment.
  const { id, type, profileType } = list.target
  return (
    <>
      {imageUrl && (
        <button
          type="button"
          className={styles.picture}
          style={{ width: size, height: size }}
          aria-label="查看图片"
          onClick={() => void openImageViewer([imageUrl], 0, { zoom: ZOOM, position: 'none' })}
        >
          <CachedImageView
            src={imageUrl}
            variant="medium"
            placeholder={<Spinner size={18} />}
            errorView={<Icon name="image" size={size / 5} color="var(--text-dim)" />}
          />
        </button>
      )}
      {sharedMessages.length > 0 && (
        <div className={styles.record}>
          <SharedChatCard
            record={{
              messages: sharedMessages,
              agentId: id,
              targetType: type,
              profileType,
              agentName: targetName,
              agentAvatarUrl: targetAvatarUrl,
              backgroundUrl: shareBackgroundUrl,
            }}
          />
        </div>
      )}
    </>
  )
}

/**
 * The size also selects the font: 18 gives 12 pixels, and any other size, such as the 13 of
 * replies, gives 10. The icon's key changes with `liked`, so React mounts a new icon at each
 * change instead of updating the old one. A count of zero isn't shown.
 */
function LikeButton({ comment, size }: { comment: CommentRecord; size: number }) {
  const { list, closed } = useCommentScene()
  const { liked, likeCount } = comment
  return (
    <button
      type="button"
      className={styles.like}
      style={{ fontSize: size === 18 ? 12 : 10 }}
      aria-label="赞"
      aria-pressed={liked}
      disabled={closed}
      data-testid={`comment-like-${comment.id}`}
      onClick={() => void list.toggleLike(comment)}
    >
      <Icon key={`${liked}`} name={liked ? 'favorite' : 'favorite_border'} size={size} />
      {likeCount > 0 && formatCompactCount(likeCount)}
    </button>
  )
}

function Replies({ thread }: { thread: CommentThread }) {
  const { list } = useCommentScene()
  const { comment, replies, expanded, loading, loaded, total } = thread
  // Collapsing only hides replies that are already there. With 12 replies, a collapsed thread
  // shows 3 and offers the other 9. The offer is counted from `total`, so it includes replies that
  // aren't loaded yet.
  const shown = expanded ? replies : replies.slice(0, REPLIES_SHOWN)
  const isLong = total > REPLIES_SHOWN
  const toggle = () => void list.toggleReplies(thread)
  // An expanded thread with 10 of 12 replies loaded offers more, because 10 is below 12. The
  // spinner takes the place of that pill during loading, so it can't be tapped twice.
  return (
    <div className={styles.replies}>
      {shown.map((reply) => (
        <ReplyCard key={reply.id} reply={reply} />
      ))}
      <div className={styles.pills}>
        {!expanded && isLong && (
          <Pill icon="expand_more" label={`展开 ${total - shown.length} 条回复`} onTap={toggle} />
        )}
        {expanded &&
          loaded < total &&
          (loading ? (
            <Spinner size={16} />
          ) : (
            <Pill icon="add" label="加载更多回复" onTap={() => void list.loadMoreReplies(comment.id)} />
          ))}
        {expanded && isLong && <Pill icon="expand_less" label="收起" onTap={toggle} />}
      </div>
    </div>
  )
}

const Pill = ({ icon, label, onTap }: { icon: IconName; label: string; onTap: () => void }) => (
  <button type="button" className={styles.pill} onClick={onTap}>
    {label}
    <Icon name={icon} size={14} />
  </button>
)

/**
 * Like the card above, this is rendered again for a new `reply` object, not for one changed in
 * place. Its only menu action would be deleting, so it has a direct button for that.
 */
const ReplyCard = memo(function ReplyCard({ reply }: { reply: CommentRecord }) {
  const scene = useCommentScene()
  const { id, author, content, replyUserName } = reply
  // The paragraph also appears without content if the reply names a user, so an answer with only a
  // picture still shows whom it is for. The word for replying in the footer is plain text without
  // a handler; `PressArea` starts the reply.
  return (
    <article className={styles.reply} data-comment={id} data-highlighted={scene.highlightedId === id ? '' : undefined}>
      <PressArea comment={reply} />
      <AuthorLink userId={author.userId} name={author.displayName} isLinkable={!author.deleted} className={styles.face}>
        <CommenterAvatar author={author} size={26} />
      </AuthorLink>
      <div className={styles.words}>
        <header className={styles.replyHeader}>
          <NameLine comment={reply} />
          {mayDelete(reply, scene) && (
            <button
              type="button"
              className={styles.menu}
              aria-label="删除回复"
              data-testid={`comment-delete-${id}`}
              onClick={() => void confirmAndDeleteComment(reply, scene)}
            >
              <Icon name="delete_outline" size={15} />
            </button>
          )}
        </header>
        {author.title && !author.deleted && <TitleBadge title={author.title} compact />}
        {(content || replyUserName) && (
          <p className={styles.content}>
            {replyUserName && <span className={styles.mention}>回复 @{replyUserName} </span>}
            {content}
          </p>
        )}
        <Attachments comment={reply} size={100} />
        <footer className={styles.replyFooter}>
          <time>{formatCommentAge(reply.createdAt)}</time>
          {!scene.closed && <span>回复</span>}
          <LikeButton comment={reply} size={13} />
        </footer>
      </div>
    </article>
  )
})
