/*
 * Sets up the paid lobby of this game by giving `createPaidLobby` the steps that differ from game
 * to game. The home data supplies the price, the open session and the check for enough friends.
 * `choose` then yields the friends, who are both the key of the choice and the content of the
 * start request, and `show` opens the session's page.
 */
import { type Page, router } from '@/core/router'
import { confirmStart, createPaidLobby, type GameFriend } from '../games'
import { fetchMindCaseHome, startMindCase } from './api'
import { say } from './caseLook'
import type { MindCaseSession } from './mindCase'
import type { MindCaseHome } from './mindCaseHome'
import { choosePlayers } from './PlayerPickerSheet'

export const LOBBY_VIOLET = '#b871e8'
export const LOBBY_TEAL = '#64d7df'
export const LOBBY_PINK = '#ff6077'

/**
 * Two steps can end in undefined, which means no start: the user picks nobody, or picks friends
 * but doesn't confirm the price.
 */
async function choose(home: MindCaseHome, cost: number): Promise<readonly GameFriend[] | undefined> {
  const friends = await choosePlayers(home)
  const isSure =
    friends &&
    (await confirmStart({
      accent: LOBBY_PINK,
      title: '确认进入zod',
      line: `你将和 ${friends.length} 位智能体好友共享一段真假难辨的经历`,
      friends,
      price: `本次固定扣除 ${cost} 能量`,
      note: '每次新开对局都会收费；继续当前未结束对局不会重复扣除。',
      payLabel: `支付 ${cost} 能量并开局`,
    }))
  return isSure ? friends : undefined
}

const idsOf = (friends: readonly GameFriend[]) => friends.map(({ agentId }) => agentId)

export const createMindCaseLobby = (page: Pick<Page, 'alive' | 'onClose'>) =>
  createPaidLobby<MindCaseHome, readonly GameFriend[], MindCaseSession>(page, {
    title: '谁是卧底 · zod',
    load: fetchMindCaseHome,
    readCost: ({ standardCost }) => standardCost,
    findOpenId: ({ activeSession }) => activeSession?.id,
    listIds: ({ activeSession, recentSessions }) =>
      [...recentSessions, ...(activeSession ? [activeSession] : [])].map(({ id }) => id),
    findLack: ({ friends, minAgents }) =>
      friends.length < minAgents ? `至少需要 ${minAgents} 位已连接的智能体好友` : undefined,
    choose,
    // Sorting makes the key independent of the order of picking: b, a and a, b both give "a,b".
    // `idsOf` returns a new array, so the sort leaves the chosen friends as they were.
    keyOf: (friends) => idsOf(friends).sort().join(),
    start: (friends, ticket) => startMindCase(idsOf(friends), ticket),
    show: (sessionId) => router.push('/simUndercoverGame', { sessionId }),
    say,
  })
