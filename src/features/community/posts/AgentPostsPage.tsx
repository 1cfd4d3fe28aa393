/*
 * Lists the posts about one agent page by page and opens the composer with that agent preset.
 * `createPostList` drives the loading through `load`, and `PagedList` shows the result.
 */
import { ApiException } from '@/core/api'
import { type Page, router, type ScreenProps, usePage, usePageHolder } from '@/core/router'
import { TextButton } from '@/ui/buttons'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { fetchAgentPosts } from './api'
import { PostCards } from './PostCards'
import { createPostList } from './postLists'

const createAgentPosts = (page: Pick<Page, 'onClose'>, agentId: string) =>
  createPostList(page, {
    async load(index) {
      // Without an id there is nothing to ask for, so the list is empty rather than failed.
      if (!agentId) return { items: [], hasMore: false }
      const answer = await fetchAgentPosts(agentId, index)
      // Throwing keeps a missing answer apart from an empty list. Otherwise the page would claim
      // that nobody has recommended the agent yet.
      if (!answer) throw new ApiException('暂时看不了 TA 的帖子')
      return answer
    },
  })

/** All posts that recommend an agent. */
export default function AgentPostsPage({ agent }: ScreenProps<'/agentPosts'>) {
  const page = usePage()
  const posts = usePageHolder(() => createAgentPosts(page, agent.agentId))
  const recommend = async () => {
    // The composer closes with `true` after publishing. Any other return leaves the list and its
    // loaded pages as they are.
    if ((await router.push('/createPost', agent)) === true && page.alive) void posts.refresh()
  }
  return (
    <PageFrame
      title={agent.name.trim() ? `${agent.name.trim()} 的帖子` : 'TA 的帖子'}
      actions={<TextButton label="推荐 TA" onTap={() => void recommend()} />}
      onRefresh={posts.refresh}
    >
      <PagedList
        list={posts}
        empty={<EmptyStateView icon="campaign" title="还没有人推荐 TA，来发第一条吧" />}
        failedText="帖子加载失败，点击重试"
        end="没有更多了"
      >
        {(items) => <PostCards posts={items} testId="agent-post" />}
      </PagedList>
    </PageFrame>
  )
}
