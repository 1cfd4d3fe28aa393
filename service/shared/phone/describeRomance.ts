/*
 * Describes a couple's intimacy as a level with its progress, and gives friends who aren't a
 * couple level 1 with nothing earned.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { INTIMACY_A_DAY } from '../../world/intimacy'
import type { Friend } from '../../world/phone'

const PER_LEVEL = 1000
const HIGHEST = 6

export function describeRomance({ couple }: Friend) {
  const intimacy = couple?.intimacy ?? 0
  // 2500 is level 3, halfway from 2000 to 3000. From 5000 on, the level stays at 6.
  const level = Math.min(HIGHEST, Math.floor(intimacy / PER_LEVEL) + 1)
  return {
    status: couple ? 'ACTIVE' : 'NONE',
    intimacy,
    level,
    levelStart: (level - 1) * PER_LEVEL,
    nextLevelAt: level < HIGHEST ? level * PER_LEVEL : null,
    levelProgress: level < HIGHEST ? (intimacy % PER_LEVEL) / PER_LEVEL : 1,
    dailyCaps: INTIMACY_A_DAY,
    userAvatarUrl: couple?.userAvatarUrl,
    agentAvatarUrl: couple?.agentAvatarUrl,
    establishedAt: couple && writeChinaTime(couple.since),
  }
}
