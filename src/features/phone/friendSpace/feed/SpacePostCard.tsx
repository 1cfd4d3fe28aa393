/*
 * Shows one post in the feed, with buttons for liking and commenting and, on the user's own posts,
 * a menu for deleting. The card holds no copy of the post: the actions work on the shared posts,
 * and the feed passes the changed post back in.
 */
import { useRef } from 'react'
import { IconButton } from '@/ui/buttons'
import { showPopupMenu } from '@/ui/sheets'
import { formatMonthDay } from '@/ui/text/times'
import { writeSpaceComment } from '../pieces/CommentSheet'
import { confirmAndDelete } from '../pieces/deletePost'
import { ActionChip, LikeChip, PostCard, toggleSpaceLike } from '../pieces/PostCard'
import type { SpacePost } from '../spacePost'

export const SpacePostCard = ({ post }: { post: SpacePost }) => (
  <PostCard
    post={post}
    author={post.author}
    line={post.author.role}
    date={formatMonthDay}
    menu={post.isMine && <OwnPostMenu postId={post.id} />}
    actions={
      <>
        <LikeChip isLiked={post.isLiked} onTap={() => void toggleSpaceLike(post.id)} />
        <ActionChip icon="chat_bubble_outline" label="评论" onTap={() => void writeSpaceComment(post)} />
      </>
    }
    onReply={(comment) => void writeSpaceComment(post, comment)}
  />
)

/**
 * The `span` around the button gives the popup menu an element to open at.
 */
function OwnPostMenu({ postId }: { postId: string }) {
  const place = useRef<HTMLSpanElement>(null)
  const open = async () => {
    if (!place.current) return
    const choice = await showPopupMenu(place.current, [
      { label: '删除动态', value: 'delete', icon: 'delete_outline', destructive: true },
    ])
    // The menu has a single item, so any choice means deletion. Dismissing it gives no choice and
    // deletes nothing.
    if (choice) await confirmAndDelete(postId)
  }
  return (
    <span ref={place}>
      <IconButton icon="more_horiz" size={20} label="动态操作" onTap={() => void open()} />
    </span>
  )
}
