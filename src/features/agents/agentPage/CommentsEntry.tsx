/*
 * Draws the way into an agent's comments, or a notice in its place. `commentsClosed` and
 * `hasAuthor` together decide which, and a tap is left to `agent.openComments`.
 */
import type { AgentDetail } from '@/shared/agents'
import { CommentsClosedNotice } from '@/shared/comments/CommentsClosed'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import type { OpenedAgent } from './openedAgent'

const CLOSED_FOR_AUTHOR = '已关闭，其他人看不到评论，进去可重新打开'
const OPEN = '看看大家的想法，也可以分享聊天片段'

/** Leads to the comments. If they are closed, only the author can open them. */
export function CommentsEntry({ agent, detail }: { agent: OpenedAgent; detail: AgentDetail }) {
  const { commentsClosed, hasAuthor } = detail
  // After this return, closed comments imply `hasAuthor`, so the lock icon and the subtitle about
  // reopening are meant for the author.
  if (commentsClosed && !hasAuthor)
    return (
      <MenuGroupCard>
        <CommentsClosedNotice compact testId="agent-info-comments-closed" />
      </MenuGroupCard>
    )
  return (
    <MenuGroupCard>
      <MenuRow
        icon={commentsClosed ? 'lock' : 'forum'}
        title="评论区"
        subtitle={commentsClosed ? CLOSED_FOR_AUTHOR : OPEN}
        onTap={() => void agent.openComments()}
      />
    </MenuGroupCard>
  )
}
