import { hasCode, RequestFailure } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { type AgentDetail, agentDetails, chatWithAgent, ownAgents, toggleAgentLike } from '@/shared/agents'
import { fetchActiveRedPacket } from '@/shared/comments/api'
import { type CommentRedPacket, changedRedPacket } from '@/shared/comments/redPacket'
import { followReview } from '@/shared/contentReview'
import { isRefusal } from '@/shared/outbox'

/** Returns the message of the page for an agent that couldn't be loaded. */
export function agentLoadErrorText(error: unknown): string {
  const { cause } = error instanceof Error ? error : {}
  const kind = cause instanceof RequestFailure ? cause.kind : undefined
  if (kind === 'timeout') return '请求超时，请稍后重试'
  if (kind === 'connection') return '网络连接失败，请检查网络后重试'
  return hasCode(error, 404) ? '未找到该模型信息' : '加载失败，请稍后重试'
}

/** Each kind of agent has its own form. */
function openAgentEditor({ agentId, cardType }: Pick<AgentDetail, 'agentId' | 'cardType'>) {
  if (!cardType) return router.push('/editAgent', agentId)
  if (cardType === 'LIVE') return router.push('/createLiveCard', { model_id: agentId })
  return router.push('/createCard', { card_type: cardType, model_id: agentId })
}

/** One open page of an agent. It always loads the details, even if another page has them already. */
export function createOpenedAgent(page: Page, agentId: string) {
  const record = agentDetails.hold(page, agentId)
  const entering = stateHolder(false)
  const redPacket = stateHolder<CommentRedPacket | undefined>(undefined)
  const loadRedPacket = async () => {
    try {
      redPacket.set(await fetchActiveRedPacket(agentId))
    } catch (error) {
      console.debug('红包加载失败：', error)
      // after a refusal there is no red packet any more; a lost answer doesn't say that
      if (isRefusal(error)) redPacket.set(undefined)
    }
  }
  /** Follows a running safety check, so that the author sees its result here and in the lists behind this page. */
  async function load() {
    await record.refresh()
    const { hasAuthor, contentReviewState } = record.state.get().value ?? {}
    if (hasAuthor && contentReviewState === 0) followReview({ agentId })
  }
  page.onClose(changedRedPacket.watch((changed) => changed?.agentId === agentId && void loadRedPacket()))
  void load()
  void loadRedPacket()
  return {
    detail: record,
    /** The active red packet in the comments. */
    redPacket: redPacket as Watchable<CommentRedPacket | undefined>,
    /** True while the chat, game or live room is being opened. */
    entering: entering as Watchable<boolean>,

    async enter({ cardType, contentReviewState }: Pick<AgentDetail, 'cardType' | 'contentReviewState'>) {
      if (entering.get()) return
      entering.set(true)
      await chatWithAgent({ agentId, cardType, reviewState: contentReviewState }, { page })
      entering.set(false)
    },

    /** Opens the author's form. Afterwards, this page and the user's agents are loaded again. */
    async edit(detail: Pick<AgentDetail, 'agentId' | 'cardType'>) {
      await openAgentEditor(detail)
      void ownAgents.refresh()
      if (page.alive) void load()
    },

    /** Loads the red packet again afterwards, because the user may have taken a share. */
    async openComments() {
      await router.push('/agentComment', agentId)
      if (page.alive) await loadRedPacket()
    },

    async toggleLike(isLiked: boolean) {
      await toggleAgentLike(agentId, isLiked)
      // The service only toggles the like and may have had another state before, so load the result.
      void record.refresh()
    },
  }
}

export type OpenedAgent = ReturnType<typeof createOpenedAgent>
