/*
 * Sets up the lobby in which the user picks a friend as the opponent and pays for a match. The
 * shared createPaidLobby gets this game's parts as callbacks: one loads the start data, one asks
 * for the friend and a confirmation, one requests the match, and the last opens its page.
 */
import { type Page, router } from '@/core/router'
import { showGameNotice } from '@/ui/feedback'
import { chooseFriend, confirmStart, createPaidLobby, type GameFriend } from '../games'
import { fetchDavinciHome, startDavinciMatch } from './api'
import type { DavinciHome } from './davinciHome'
import type { DavinciMatch } from './davinciMatch'
import { TEAL } from './stageCards'

async function choose({ friends }: DavinciHome, cost: number): Promise<GameFriend | undefined> {
  const friend = await chooseFriend({
    friends,
    title: '选择对手',
    silent: '等待你的邀请',
    accent: TEAL,
    heightShare: 0.72,
  })
  // Without a chosen friend the second question isn't asked, and a refusal there also ends in
  // undefined.
  const isSure =
    friend &&
    (await confirmStart({
      accent: TEAL,
      caption: '确认进入密局',
      title: `与 ${friend.name} 对局`,
      friends: [friend],
      price: `完整对局一次扣除 ${cost} 能量`,
      note: '中途退出可继续，不重复收费。',
      payLabel: '开始解码',
      isEven: true,
    }))
  return isSure ? friend : undefined
}

export const createDavinciLobby = (page: Pick<Page, 'alive' | 'onClose'>) =>
  createPaidLobby<DavinciHome, GameFriend, DavinciMatch>(page, {
    title: '达芬奇密码',
    load: fetchDavinciHome,
    readCost: ({ standardCost }) => standardCost,
    findOpenId: ({ activeMatch }) => activeMatch?.id,
    // With the recent matches a and b and the open match c, this gives a, b, c.
    listIds: ({ activeMatch, recentMatches }) =>
      [...recentMatches, ...(activeMatch ? [activeMatch] : [])].map(({ id }) => id),
    // The text tells what is missing before a match can start.
    findLack: ({ friends }) => (friends.length === 0 ? '先在微聊中添加一位智能体好友' : undefined),
    choose,
    keyOf: ({ agentId }) => agentId,
    start: ({ agentId }, ticket) => startDavinciMatch(agentId, ticket),
    // the deal is only shown in a new match
    show: (matchId, started) => router.push('/simDavinciMatch', { matchId, playOpening: started !== undefined }),
    say: (text) => showGameNotice(text, 'error'),
  })
