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
    // if there is no profile yet, the page itself shows the error
    if (error && value && page.alive) tellFailure(error, '请求失败，请稍后重试')
  }
  return {
    profile,
    request: request.state,
    refresh,
    async openChat({ reviewState, name, avatarUrl }: FriendProfile) {
      // return to the chat instead of opening it a second time
      if (isFromChat && router.canPop()) return page.close()
      const onEdit = () => void router.push('/dezIVEdit', agentId)
      if (!(await ensureAgentChattable(agentId, reviewState, { kind: 'SIM_QQ', page, onEdit }))) return
      introduce({ agentId, name, avatarUrl })
      await router.push('/dezIVChat', agentId)
      // the user may have ended the friendship there
      if (page.alive) void profile.renewQuietly()
    },
    async openSettings() {
      await router.push('/dezIVFriendSetting', { model_id: agentId })
      if (page.alive) void refresh()
    },
    /** The profile stays open. When the user leaves it, the chat below learns that the friendship has ended. */
    endFriendship: () =>
      page.onBack(() => {
        page.close({ friendDeleted: true })
        return false
      }),
    async askToBeFriends({ name, avatarUrl }: FriendProfile) {
      await router.push('/dezIVFriendAdd', { model_id: agentId, model_name: name, avatar_url: avatarUrl })
      // in any case: the agent may have become a friend, even if no request was sent
      if (page.alive) void refresh()
    },
  }
}

export type OpenProfile = ReturnType<typeof openProfile>
