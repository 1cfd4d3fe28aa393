import { asyncHolder } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { ensureAgentChattable } from '@/shared/agents'
import { tellFailure } from '@/ui/feedback'
import { fetchFriendProfile, fetchFriendRequests } from '../api'
import type { FriendRequest } from '../requests/friendRequest'
import type { FriendProfile } from './friendProfile'

/** When an agent has had time to answer a letter, in seconds after it was seen to wait. */
const ANSWER_TIMES = [3, 6, 10, 20]

/** What the user has asked this agent, as long as that says something: a letter that waits, else the newest one. */
export function findRequest(requests: readonly FriendRequest[], agentId: string): FriendRequest | undefined {
  const own = requests.filter((request) => request.agentId === agentId)
  const request = own.find(({ state }) => state === 'waiting') ?? own[0]
  // whoever was a friend since then can be asked like anybody else
  return request?.state === 'added' ? undefined : request
}

export function openProfile(page: Page, agentId: string, isFromChat: boolean) {
  const profile = asyncHolder(() => fetchFriendProfile(agentId))
  /** Without the list of requests the profile is the same as ever, and nobody hears of it. */
  const request = asyncHolder(async () => findRequest(await fetchFriendRequests(), agentId))
  let timers: ReturnType<typeof setTimeout>[] = []
  const stop = () => timers.forEach(clearTimeout)
  page.onClose(stop)

  const isWaiting = () => request.state.get().value?.state === 'waiting'
  async function lookForAnswer() {
    if (!isWaiting()) return
    await request.renewQuietly()
    if (!isWaiting()) await profile.renewQuietly()
  }
  async function followRequest() {
    await request.renewQuietly()
    stop()
    if (isWaiting() && page.alive)
      timers = ANSWER_TIMES.map((seconds) => setTimeout(() => void lookForAnswer(), seconds * 1000))
  }
  void followRequest()

  async function refresh() {
    void followRequest()
    await profile.refresh()
    const { error, value } = profile.state.get()
    // without a profile the page itself says so
    if (error && value && page.alive) tellFailure(error, '请求失败，请稍后重试')
  }
  return {
    profile,
    request: request.state,
    refresh,
    async openChat({ reviewState }: FriendProfile) {
      // the same chat twice would only be in the way
      if (isFromChat && router.canPop()) return page.close()
      const onEdit = () => void router.push('/dezIVEdit', agentId)
      if (await ensureAgentChattable(agentId, reviewState, { kind: 'SIM_QQ', page, onEdit }))
        void router.push('/dezIVChat', agentId)
    },
    async openSettings() {
      await router.push('/dezIVFriendSetting', { model_id: agentId })
      if (page.alive) void refresh()
    },
    /** The profile stays, but a chat below hears of it. */
    endFriendship: () =>
      page.onBack(() => {
        page.close({ friendDeleted: true })
        return false
      }),
    async askToBeFriends({ name, avatarUrl }: FriendProfile) {
      await router.push('/dezIVFriendAdd', { model_id: agentId, model_name: name, avatar_url: avatarUrl })
      // also without a letter: whoever was refused may be a friend by now
      if (page.alive) void refresh()
    },
  }
}

export type OpenProfile = ReturnType<typeof openProfile>
