import { hasCode, RequestFailure } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { type AgentDetail, agentDetails, chatWithAgent, ownAgents, toggleAgentLike } from '@/shared/agents'
import { fetchActiveRedPacket } from '@/shared/comments/api'
import type { CommentRedPacket } from '@/shared/comments/redPacket'
import { followReview } from '@/shared/contentReview'
import { isRefusal } from '@/shared/outbox'

/** Why an agent can't be shown, in words of its page. */
export function agentLoadErrorText(error: unknown): string {
  const { cause } = error instanceof Error ? error : {}
  const kind = cause instanceof RequestFailure ? cause.kind : undefined
  if (kind === 'timeout') return '请求超时，请稍后重试'
  if (kind === 'connection') return '网络连接失败，请检查网络后重试'
  return hasCode(error, 404) ? '未找到该模型信息' : '加载失败，请稍后重试'
}

/** Each kind of agent has a form of its own. */
function openAgentEditor({ agentId, cardType }: Pick<AgentDetail, 'agentId' | 'cardType'>) {
  if (!cardType) return router.push('/editAgent', agentId)
  if (cardType === 'LIVE') return router.push('/createLiveCard', { model_id: agentId })
  return router.push('/createCard', { card_type: cardType, model_id: agentId })
}

/** One opened page of an agent. The record may be there from another page, but each opening loads it anew. */
export function createOpenedAgent(page: Page, agentId: string) {
  const record = agentDetails.hold(page, agentId)
  const entering = stateHolder(false)
  const redPacket = stateHolder<CommentRedPacket | undefined>(undefined)
  const loadRedPacket = async () => {
    try {
      redPacket.set(await fetchActiveRedPacket(agentId))
    } catch (error) {
      console.debug('红包加载失败：', error)
      // a refusal means that there is nothing to take any more; a lost answer says nothing
      if (isRefusal(error)) redPacket.set(undefined)
    }
  }
  /** The safety check takes seconds: its author sees how it ends, here and in the lists behind this page. */
  async function load() {
    await record.refresh()
    const { hasAuthor, contentReviewState } = record.state.get().value ?? {}
    if (hasAuthor && contentReviewState === 0) followReview({ agentId })
  }
  void load()
  void loadRedPacket()
  return {
    detail: record,
    /** The one that runs in the comments. */
    redPacket: redPacket as Watchable<CommentRedPacket | undefined>,
    /** Its chat, game or live room is being opened. */
    entering: entering as Watchable<boolean>,

    async enter({ cardType, contentReviewState }: Pick<AgentDetail, 'cardType' | 'contentReviewState'>) {
      if (entering.get()) return
      entering.set(true)
      await chatWithAgent({ agentId, cardType, reviewState: contentReviewState }, { page })
      entering.set(false)
    },

    /** Opens the author's form. What it changes shows here and among the user's own agents. */
    async edit(detail: Pick<AgentDetail, 'agentId' | 'cardType'>) {
      await openAgentEditor(detail)
      void ownAgents.refresh()
      if (page.alive) void load()
    },

    /** There the red packet may be taken. */
    async openComments() {
      await router.push('/agentComment', agentId)
      if (page.alive) await loadRedPacket()
    },

    async toggleLike(isLiked: boolean) {
      await toggleAgentLike(agentId, isLiked)
      // The service only turns it, and may have had it the other way round: its own word counts, whatever came of it.
      void record.refresh()
    },
  }
}

export type OpenedAgent = ReturnType<typeof createOpenedAgent>
