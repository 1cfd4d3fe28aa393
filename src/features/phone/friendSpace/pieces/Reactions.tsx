/*
 * Shows who liked a post and what was commented, in a box below its card. The likers are shortened
 * to a summary, while the comments are listed in the order of the post. Each comment is wrapped in
 * CommentItem, which scrolls to it if the user has just sent it, and a tap hands the comment to
 * onReply.
 */
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { type SpaceComment, type SpacePost, summarizeLikers } from '../spacePost'
import { CommentItem } from './CommentItem'
import styles from './Reactions.module.css'

interface ReactionsProps {
  post: SpacePost
  onReply?: (comment: SpaceComment) => void
}

/** The likes and comments below a post in a list. */
export function Reactions({ post: { likers, comments }, onReply }: ReactionsProps) {
  // Avoids an empty box. If only one of the two lists is empty, just its part is left out.
  if (likers.length + comments.length === 0) return null
  return (
    <div className={styles.box}>
      {likers.length > 0 && (
        <p className={styles.likers}>
          <Icon name="favorite" size={14} />
          <span>{summarizeLikers(likers)}</span>
        </p>
      )}
      {comments.length > 0 && (
        <ul className={styles.comments}>
          {comments.map((comment) => (
            <CommentItem key={comment.id} id={comment.id}>
              <Tappable className={styles.comment} onTap={onReply && (() => onReply(comment))}>
                <b>{comment.author.name}</b>
                {comment.replyToName && (
                  <>
                    {' 回复 '}
                    <b>{comment.replyToName}</b>
                  </>
                )}
                <span>：{comment.text}</span>
              </Tappable>
            </CommentItem>
          ))}
        </ul>
      )}
    </div>
  )
}
