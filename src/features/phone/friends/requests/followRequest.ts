import { asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { fetchFriendRequests } from '../api'
import type { FriendRequest } from './friendRequest'

/** When an agent has had time to answer a letter, in seconds after it was seen to wait. */
const ANSWER_TIMES = [3, 6, 10, 20]

/** What the user has asked this agent, as long as that says something: a letter that waits, else the newest one. */
export function findRequest(requests: readonly FriendRequest[], agentId: string): FriendRequest | undefined {
  const own = requests.filter((request) => request.agentId === agentId)
  const request = own.find(({ state }) => state === 'waiting') ?? own[0]
  // whoever was a friend since then can be asked like anybody else
  return request?.state === 'added' ? undefined : request
}

/**
 * The letter in which the user has asked an agent, and what becomes of it while the page is there. Without the list of
 * requests the page is the same as ever, and nobody hears of it.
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
  /** Also after a letter may have been written. */
  async function look() {
    await request.renewQuietly()
    stop()
    if (isWaiting() && page.alive)
      timers = ANSWER_TIMES.map((seconds) => setTimeout(() => void lookForAnswer(), seconds * 1000))
  }
  void look()
  return { state: request.state, look }
}
