import { IconButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { formatShortDate } from '@/ui/text/times'
import type { SpaceOwner } from '../api'
import { ActionChip, LikeChip, openSpacePost, PostCard, toggleSpaceLike } from '../pieces/PostCard'
import type { SpacePost } from '../spacePost'

async function like(id: string) {
  const isLiked = await toggleSpaceLike(id)
  if (isLiked !== undefined) showToast(isLiked ? '已赞' : '已取消赞')
}

const ACCENTS = ['#ff8a65', '#8b5cf6', '#60a5fa', '#fb7185', '#34d399']

interface AgentPostCardProps {
  post: SpacePost
  owner: SpaceOwner
  /** the index in the list, which decides the color */
  place: number
}

/** A post on the page of its author. */
export const AgentPostCard = ({ post, owner, place }: AgentPostCardProps) => (
  <PostCard
    post={post}
    author={owner}
    line="发布了说说"
    date={formatShortDate}
    undated={post.timeText}
    accent={ACCENTS[place % ACCENTS.length]}
    menu={<IconButton icon="more_horiz" size={20} label="更多操作" onTap={() => showToast('更多操作')} />}
    actions={
      <>
        <LikeChip isLiked={post.isLiked} label={post.isLiked ? '已赞' : '赞'} onTap={() => void like(post.id)} />
        <ActionChip icon="chat_bubble_outline" label="评论" onTap={() => void openSpacePost(post.id)} />
        <ActionChip icon="share" label="转发" onTap={() => showToast('转发说说')} />
      </>
    }
  />
)
