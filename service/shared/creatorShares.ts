import { chinaDay } from '@/core/chinaTime'
import type { World } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'

const PERCENT = 50
const MOST_A_DAY = 2000

/** What an author has earned on a day that isn't paid out yet. */
interface Share {
  readonly authorId: string
  readonly at: number
  energy: number
}
const shares = new WeakMap<World, Share[]>()

export function addShare(state: World, authorId: string, energy: number, at: number) {
  const all = shares.get(state) ?? []
  shares.set(state, all)
  const today = all.find((share) => share.authorId === authorId && chinaDay(share.at) === chinaDay(at))
  if (today) today.energy += energy
  else all.push({ authorId, at, energy })
}

/** Somebody has paid for a chat with an agent: its author gets a part of it, but nobody earns from themselves. */
export function bookShare(state: World, { authorId }: Agent, user: Person, paid: number, at: number) {
  if (authorId !== user.id) addShare(state, authorId, (paid * PERCENT) / 100, at)
}

/** Once the days before are paid out. */
export const earnsToday = (state: World, user: Person): boolean =>
  (shares.get(state) ?? []).some(({ authorId }) => authorId === user.id)

/** Pays out the days that are over, the oldest first. */
export function settleShares(state: World, user: Person, now: number): { energy: number; at: number }[] {
  const all = shares.get(state) ?? []
  const due = all.filter(({ authorId, at }) => authorId === user.id && chinaDay(at) < chinaDay(now))
  shares.set(
    state,
    all.filter((share) => !due.includes(share)),
  )
  const paid = due.map(({ energy, at }) => ({ energy: Math.min(MOST_A_DAY, Math.floor(energy)), at }))
  for (const { energy } of paid) user.purse.book('energy', energy, '创作者聊天收益')
  return paid.filter(({ energy }) => energy > 0)
}
