import { asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { fetchFriendRequests } from '../api'
import type { FriendRequest } from './friendRequest'

/** When to check whether the agent has answered, in seconds after the request was seen waiting. */
const ANSWER_TIMES = [3, 6, 10, 20]

/** Returns the request that is still waiting, or else the newest one. */
export function findRequest(requests: readonly FriendRequest[], agentId: string): FriendRequest | undefined {
  const own = requests.filter((request) => request.agentId === agentId)
  const request = own.find(({ state }) => state === 'waiting') ?? own[0]
  // an accepted request says nothing new: the profile shows whether the agent is still a friend
  return request?.state === 'added' ? undefined : request
}

/**
 * Follows the user's friend request to an agent while the page is open. If the requests can't be loaded, the page shows
 * none, without an error.
 */
export function followRequest(page: Pick<Page, 'alive' | 'onClose'>, agentId: string, onAnswer: () => unknown) {
  const request = asyncHolder(async () => findRequest(await fetchFriendRequests(), agentId))
  let timers: ReturnType<typeof setTimeout>[] = []
  const stop = () => timers.forEach(clearTimeout)
  page.onClose(stop)

  const isWaiting = () => request.state.get().value?.state === 'waiting'
  async function lookForAnswer() {
    if (!isWaiting()) return
    await request.renewQuietly()
    if (!isWaiting() && page.alive) onAnswer()
  }
  /** Also call this when the user may have sent a request. */
  async function look() {
    await request.renewQuietly()
    stop()
    if (isWaiting() && page.alive)
      timers = ANSWER_TIMES.map((seconds) => setTimeout(() => void lookForAnswer(), seconds * 1000))
  }
  void look()
  return { state: request.state, look }
}
