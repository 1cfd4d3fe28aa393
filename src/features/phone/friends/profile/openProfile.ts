import { asyncHolder } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { ensureAgentChattable } from '@/shared/agents'
import { introduce } from '@/shared/microChat/header/headers'
import { tellFailure } from '@/ui/feedback'
import { fetchFriendProfile } from '../api'
import { followRequest } from '../requests/followRequest'
import type { FriendProfile } from './friendProfile'

export function openProfile(page: Page, agentId: string, isFromChat: boolean) {
  const profile = asyncHolder(() => fetchFriendProfile(agentId))
  const request = followRequest(page, agentId, profile.renewQuietly)
  async function refresh() {
    void request.look()
    await profile.refresh()
    const { error, value } = profile.state.get()
    // without a profile the page itself says so
    if (error && value && page.alive) tellFailure(error, '请求失败，请稍后重试')
  }
  return {
    profile,
    request: request.state,
    refresh,
    async openChat({ reviewState, name, avatarUrl }: FriendProfile) {
      // the same chat twice would only be in the way
      if (isFromChat && router.canPop()) return page.close()
      const onEdit = () => void router.push('/dezIVEdit', agentId)
      if (!(await ensureAgentChattable(agentId, reviewState, { kind: 'SIM_QQ', page, onEdit }))) return
      introduce({ agentId, name, avatarUrl })
      await router.push('/dezIVChat', agentId)
      // the friendship can end there
      if (page.alive) void profile.renewQuietly()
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
