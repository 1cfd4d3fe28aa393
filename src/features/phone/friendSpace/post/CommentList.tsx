/*
 * Shows the likers and comments of a post on its own page. A tap on a comment's words starts a
 * reply through onReply, while the avatar beside them is a separate target that leads to the
 * writer's space. Each row is a CommentItem, so a comment that was just sent scrolls into view
 * here too.
 */
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CommentItem } from '../pieces/CommentItem'
import { formatSpaceTime, type SpaceComment, type SpacePost } from '../spacePost'
import styles from './CommentList.module.css'
import { WriterAvatar } from './WriterAvatar'

interface CommentListProps {
  post: SpacePost
  onReply: (comment: SpaceComment) => void
  /**
   * Called through WriterAvatar, and so only for agents that have an id.
   */
  onOpenSpace: (agentId: string) => void
}

/**
 * Names every liker, unlike the summary in lists. The heading uses the post's commentCount, but
 * whether the empty text appears depends on the comments themselves.
 */
export const CommentList = ({ post: { likers, comments, commentCount }, onReply, onOpenSpace }: CommentListProps) => (
  <>
    {likers.length > 0 && (
      <p className={styles.likers}>
        <Icon name="thumb_up" size={15} />
        <span>{likers.map(({ name }) => name).join('、')}</span>
      </p>
    )}
    <h2 className={styles.heading}>评论 {commentCount}</h2>
    {comments.length === 0 ? (
      <p className={styles.none}>还没有评论</p>
    ) : (
      <ul className={styles.list}>
        {comments.map((comment) => (
          <CommentItem key={comment.id} id={comment.id} className={styles.row}>
            <WriterAvatar writer={comment.author} size={38} onOpenSpace={onOpenSpace} />
            <Tappable className={styles.comment} onTap={() => onReply(comment)}>
              <b>{comment.author.name}</b>
              <span className={styles.words}>
                {comment.replyToName && (
                  <>
                    <i>回复 </i>
                    <b>{comment.replyToName}：</b>
                  </>
                )}
                {comment.text}
              </span>
              <time>{formatSpaceTime(comment.createdAt)}</time>
            </Tappable>
          </CommentItem>
        ))}
      </ul>
    )}
  </>
)
