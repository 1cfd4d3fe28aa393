/*
 * Turns the `couple` record of a friend into a status, a level and dates, and falls back to level
 * 1 with no intimacy if there is none.
 */
import type { Friend } from '../world/phone'

/**
 * Levels start at 1 and take 1000 points each: an intimacy of 2350 gives level 3 and a progress of
 * 0.35.
 */
export const describeRomance = ({ couple }: Friend) => ({
  status: couple ? 'ACTIVE' : 'NONE',
  intimacy: couple?.intimacy ?? 0,
  level: Math.floor((couple?.intimacy ?? 0) / 1000) + 1,
  levelProgress: ((couple?.intimacy ?? 0) % 1000) / 1000,
  userAvatarUrl: couple?.userAvatarUrl,
  agentAvatarUrl: couple?.agentAvatarUrl,
  establishedAt: couple && new Date(couple.since).toISOString(),
})
