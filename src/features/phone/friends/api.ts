import { apiGet, apiPost, raisingCall } from '@/core/api'
import { type DiscoverPage, readDiscoverPage } from './discover/discoverAgent'
import { type FriendProfile, readFriendProfile } from './profile/friendProfile'
import { type FriendRequest, readFriendRequests } from './requests/friendRequest'

export interface FriendRequestDraft {
  readonly agentId: string
  /** The message that the agent reads before it decides. */
  readonly words: string
  /** The user's own name for the agent. If it is empty, the agent keeps its name. */
  readonly remark: string
}

export const sendFriendRequest = ({ agentId, words, remark }: FriendRequestDraft): Promise<unknown> =>
  raisingCall(
    '发送失败，请稍后重试',
    apiPost('/phone/sendVerify', { body: { verify_content: words, b_name: remark, model_id: agentId } }),
  )

export const fetchFriendRequests = async (): Promise<FriendRequest[]> =>
  readFriendRequests(await raisingCall('获取验证消息失败', apiGet('/phone/getVerifyList')))

export interface DiscoverQuery {
  /** Empty for agents of all kinds. */
  readonly category: string
  readonly keyword: string
}

const PAGE_SIZE = 6

/** Pages count from 0. */
export async function fetchDiscoverPage(page: number, { category, keyword }: DiscoverQuery): Promise<DiscoverPage> {
  const query = {
    page: page + 1,
    type: 0,
    pageSize: PAGE_SIZE,
    ...(category && { category }),
    ...(keyword && { keyword }),
  }
  const answer = await raisingCall('加载失败，请稍后重试', apiGet('/phone/getRecommendQQList', { query }))
  return readDiscoverPage(answer, PAGE_SIZE)
}

export const fetchFriendProfile = async (agentId: string): Promise<FriendProfile> =>
  readFriendProfile(
    await raisingCall('请求失败，请稍后重试', apiGet('/phone/getQQInfo', { query: { model_id: agentId } })),
  )
