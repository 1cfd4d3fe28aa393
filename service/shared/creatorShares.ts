import { chinaDay } from '@/core/chinaTime'
import type { World } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'

const PERCENT = 50
const MOST_A_DAY = 2000

/** What an author has earned on one day, until it is paid out. */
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

/** Gives the author a part of what a user has paid for a chat. Authors earn nothing from themselves. */
export function bookShare(state: World, { authorId }: Agent, user: Person, paid: number, at: number) {
  if (authorId !== user.id) addShare(state, authorId, (paid * PERCENT) / 100, at)
}

/** Whether the user has earned something today. Call it after `settleShares`, which removes the earlier days. */
export const earnsToday = (state: World, user: Person): boolean =>
  (shares.get(state) ?? []).some(({ authorId }) => authorId === user.id)

/** Pays out all earlier days. */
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
