/*
 * Holds the words and the tap action that differ between the two boards, for podium cards and rows
 * alike.
 */
import { router } from '@/core/router'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import type { RankingBoard, RankingEntry } from './ranking'

export const metricName = (board: RankingBoard) => (board === 'recharge' ? '充值积分' : '活跃值')

export const subtitleOf = (board: RankingBoard, { authorName }: RankingEntry) =>
  board === 'recharge' ? '用户充值贡献榜' : `作者：${authorName ?? '-'}`

/** Returns what a tap on an entry does, or undefined for deleted users. */
export function openerOf(board: RankingBoard, { id, name }: RankingEntry): (() => void) | undefined {
  // Checked for the recharge board alone, since its entries are users. An agent with such a name
  // can still be opened.
  if (board === 'recharge' && isDeletedUserName(name)) return undefined
  return () => void (board === 'recharge' ? router.push('/authorPage', id) : router.push('/modelInfo', id))
}
