import { apiGet, apiPost, envelopeCall, hasCode, raisingCall } from '@/core/api'
import { readUnlessNo } from '@/core/fields'
import { asJsonObject, readText, textOf } from '@/core/json'
import { type CandidatePage, type CandidateTab, type Eligibility, readCandidatePage } from './candidate'

const PAGE_SIZE = 20

/** Returns undefined if the service doesn't support agents in posts. */
export async function fetchCandidates(
  tab: CandidateTab,
  keyword: string,
  page: number,
): Promise<CandidatePage | undefined> {
  const query = { tab, keyword, page: page + 1, size: PAGE_SIZE }
  try {
    const call = apiGet('/post/agent-candidates', { query })
    return readCandidatePage(await raisingCall('智能体列表加载失败，请稍后再试', call))
  } catch (error) {
    if (hasCode(error, 404)) return undefined
    throw error
  }
}

/** Asks whether the user may recommend the agent. If the service doesn't support this check, every agent is allowed. */
export async function checkEligibility(agentId: string): Promise<Eligibility> {
  const allowed = { eligible: true, reasonCode: '', message: '' }
  try {
    const answer = await envelopeCall(apiGet('/post/agent-eligibility', { query: { model_id: agentId } }))
    if (answer.code === 404) return allowed
    if (!answer.success) return { eligible: false, reasonCode: `${answer.code}`, message: answer.message }
    const data = asJsonObject(answer.data)
    if (!data) return allowed
    return {
      eligible: readUnlessNo(data.eligible),
      reasonCode: textOf(data.reason_code),
      message: readText(data.message),
    }
  } catch (error) {
    if (hasCode(error, 404)) return allowed
    throw error
  }
}

/** Unpublished drafts are stored on the device, so the names of the fields must not change. */
export interface PostDraft {
  readonly content: string
  readonly imageUrl: string
  readonly modelId: string | undefined
  readonly poll: { readonly question: string; readonly options: readonly string[] } | undefined
}

export interface NewPost {
  /** Empty if the service doesn't return it. */
  readonly id: string
  /** "PENDING_REVIEW" or "APPROVED", for example. */
  readonly reviewStatus: string
}

/** The service publishes only one post for each request id. */
export async function createPost(
  { content, imageUrl, modelId: agentId, poll }: PostDraft,
  requestId: string,
): Promise<NewPost> {
  const body = {
    content,
    content_url: imageUrl || null,
    ...(agentId && { model_id: agentId }),
    ...(poll && { content_type: 'POLL', poll_question: poll.question, poll_options: poll.options }),
    request_id: requestId,
  }
  const answer = asJsonObject(await raisingCall('发布失败，请稍后再试', apiPost('/post/createPost', { body })))
  return { id: textOf(answer?.post_id), reviewStatus: textOf(answer?.review_status).toUpperCase() || 'APPROVED' }
}
