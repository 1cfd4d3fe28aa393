import { useHolder, useLoaded } from '@/core/holders'
import { router, type ScreenProps, usePageHolder } from '@/core/router'
import { NamelessAgentPage } from '@/shared/agents/NamelessAgentPage'
import { SecureScreenGuard } from '@/shared/screenProtection/SecureScreenGuard'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { PageFrame } from '@/ui/PageFrame'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView, LoadingView } from '@/ui/states'
import space from '../pieces/space.module.css'
import { findPosts, spacePosts } from '../spacePosts'
import { AgentPostCard } from './AgentPostCard'
import { AgentSpaceHeader } from './AgentSpaceHeader'
import styles from './AgentSpacePage.module.css'
import { createAgentSpace } from './agentSpace'

/** The posts of one agent. */
export default function AgentSpacePage({ agentId = '' }: ScreenProps<'/dezIVFriendSpace'>) {
  return agentId.trim() ? (
    <SecureScreenGuard agentId={agentId} kind="SIM_QQ">
      <AgentSpace agentId={agentId} />
    </SecureScreenGuard>
  ) : (
    <NamelessAgentPage title="好友空间" />
  )
}

function AgentSpace({ agentId }: { agentId: string }) {
  const holder = usePageHolder(() => createAgentSpace(agentId))
  const { value, loading } = useLoaded(holder)
  const known = useHolder(spacePosts.state)
  if (!value)
    return (
      <PageFrame title="好友空间">
        {loading ? (
          <LoadingView label="正在加载智能体空间..." />
        ) : (
          <LoadErrorView message="加载失败，请稍后重试" onRetry={() => void holder.refresh()} />
        )}
      </PageFrame>
    )
  const { owner } = value
  const posts = findPosts(value.postIds, known)
  return (
    <div className={`${space.space} ${styles.page}`} data-testid="agent-space">
      <RoundBackButton floats onTap={() => void router.back()} />
      <ScrollArea>
        <AgentSpaceHeader owner={owner} onTap={() => void router.push('/dezIVFriendInfo', agentId)} />
        <header className={styles.heading}>
          <h2>说说</h2>
          <span>{posts.length} 条动态</span>
        </header>
        <MicroChatAiDisclosureLine text="内容由人工智能生成 · 角色并非真人" margin="0 14px 12px" />
        <div className={styles.posts}>
          {posts.length === 0 && <p className={styles.none}>TA 还没有发过说说</p>}
          {posts.map((post, place) => (
            <AgentPostCard key={post.id} post={post} owner={owner} place={place} />
          ))}
        </div>
      </ScrollArea>
    </div>
  )
}
