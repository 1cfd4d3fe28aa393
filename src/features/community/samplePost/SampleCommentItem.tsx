/*
 * Draws one top-level comment with its replies beneath it, both through the same row component.
 * Nothing is kept here: expansion, loading and counts are read from the comment, and taps go to
 * the post holder, whose edits bring a new comment object back as a prop. A reply target goes up
 * through onReply instead, because the page also has to focus its input field.
 */
import { AuthorLink } from '@/shared/people/AuthorLink'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { showActionSheet } from '@/ui/sheets'
import { useLongPress } from '@/ui/useLongPress'
import styles from './SampleCommentItem.module.css'
import { DefaultAvatar, sampleAge, UserBadgeChip } from './SamplePostCard'
import { CURRENT_USER, POST_AUTHOR, type SampleComment } from './sampleComments'
import type { SamplePostHolder, SampleReplyTarget } from './samplePost'

const REPLIES_SHOWN = 3

interface ItemProps {
  post: SamplePostHolder
  comment: SampleComment
  onReply: (target: SampleReplyTarget) => void
}

/**
 * The button and the long press both end here. It doesn't check permission itself, so callers have
 * to ask canDelete first.
 */
async function offerDeletion({ post, comment }: Pick<ItemProps, 'post' | 'comment'>) {
  const choice = await showActionSheet({
    actions: [{ label: '删除评论', value: 'delete', icon: 'delete_outline', destructive: true }],
  })
  // The sheet has a single action, so any truthy answer means deletion.
  if (choice) void post.remove(comment)
}

export function SampleCommentItem({ post, comment, onReply }: ItemProps) {
  const { replies, replyCount, expanded, loadingReplies } = comment
  // Collapsed, a comment shows its first three loaded replies. A reply that was just sent may be
  // the fourth, which would stay hidden if sending didn't also expand the comment.
  const shown = expanded ? replies : replies.slice(0, REPLIES_SHOWN)
  return (
    <li className={styles.item}>
      <CommentRow post={post} comment={comment} onReply={onReply} />
      {replies.length > 0 && (
        <div className={styles.replies}>
          {shown.map((reply) => (
            <CommentRow key={reply.id} post={post} comment={reply} onReply={onReply} />
          ))}
          {loadingReplies && <Spinner size={18} />}
          {!expanded && replies.length > REPLIES_SHOWN && (
            <RepliesLink text="展开更多回复" onTap={() => void post.toggleReplies(comment)} />
          )}
          {expanded && !loadingReplies && replies.length < replyCount && (
            <RepliesLink
              text={`加载更多回复 (${replyCount - replies.length})`}
              onTap={() => void post.loadMoreReplies(comment)}
            />
          )}
          {expanded && replies.length > REPLIES_SHOWN && (
            <RepliesLink text="收起回复" isUp onTap={() => void post.toggleReplies(comment)} />
          )}
        </div>
      )}
    </li>
  )
}

/**
 * Serves comments and replies alike: a parentId marks a reply, which gets smaller icons and no
 * action line. The long press is therefore the only way here to delete a reply.
 */
function CommentRow({ post, comment, onReply }: ItemProps) {
  const { id, author, text, pictures, createdAt, parentId, replyToName } = comment
  const canDelete = post.canDelete(comment)
  // The hook runs for every row, since React needs the same hooks on each render; permission is
  // tested when the press fires.
  const press = useLongPress(() => {
    if (canDelete) void offerDeletion({ post, comment })
  })
  // An answer to a reply is filed under the top-level comment, which keeps the tree two levels
  // deep: for a reply with parentId 'comment_0_1' the target is 'comment_0_1', but with the
  // nickname of the reply's author.
  const reply = () => onReply({ commentId: parentId ?? id, nickname: author.nickname })
  return (
    <div className={styles.row} data-reply={parentId ? '' : undefined}>
      <button type="button" className={styles.press} aria-label={`回复${author.nickname}`} onClick={reply} {...press} />
      <AuthorLink userId={author.id} name={author.nickname} className={styles.link}>
        <DefaultAvatar size={parentId ? 28 : 38} />
      </AuthorLink>
      <div className={styles.words}>
        <p className={styles.names}>
          <b>{author.nickname}</b>
          {author.id === POST_AUTHOR.id && <i className={styles.author}>作者</i>}
          {author.id === CURRENT_USER.id && <i>本人</i>}
          {author.badges[0] && <UserBadgeChip text={author.badges[0]} compact={parentId !== undefined} />}
          <time>{sampleAge(createdAt)}</time>
        </p>
        <p className={styles.text}>
          {replyToName && (
            <>
              回复 <span>@{replyToName} </span>
            </>
          )}
          {text}
        </p>
        <div className={styles.pictures}>
          {Array.from({ length: pictures }, (_, place) => {
            // The tiles are alike and only their number is known, so the place is enough as a key.
            const key = `${place}`
            return (
              <span key={key}>
                <Icon name="image" size={parentId ? 20 : 28} />
              </span>
            )
          })}
        </div>
        {!parentId && (
          <p className={styles.actions}>
            <span>
              <Icon name="reply" size={16} />
              回复
            </span>
            <span>
              <Icon name="thumb_up_outlined" size={16} />赞
            </span>
            {canDelete && (
              <button type="button" onClick={() => void offerDeletion({ post, comment })}>
                <Icon name="delete_outline" size={16} />
                删除
              </button>
            )}
          </p>
        )}
      </div>
    </div>
  )
}

const RepliesLink = ({ text, isUp, onTap }: { text: string; isUp?: boolean; onTap: () => void }) => (
  <button type="button" className={styles.more} onClick={onTap}>
    {text}
    <Icon name={isUp ? 'keyboard_arrow_up' : 'keyboard_arrow_down'} size={18} />
  </button>
)
