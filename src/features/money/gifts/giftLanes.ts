import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { fetchGiftFeed, type GiftEvent } from '@/shared/gifts'

export interface GiftLane {
  readonly gift: GiftEvent
  /** Counts the lane's banners, so that each one starts its own animation. */
  readonly run: number
}

const SECOND_LANE_AFTER = 4000

/** The gifts that glide across an agent's page. Two lanes take turns through the list. */
export function createGiftLanes(page: Pick<Page, 'alive' | 'onClose'>, agentId: string) {
  const lanes = stateHolder<readonly GiftLane[]>([])
  let gifts: readonly GiftEvent[] = []
  const laneFor = (lane: number, run: number): GiftLane[] => {
    const gift = gifts[(lane + 2 * run) % gifts.length]
    return gift ? [{ gift, run }] : []
  }

  async function load() {
    // they are only a decoration, so a failure isn't shown
    gifts = await fetchGiftFeed(agentId).catch(() => [])
    if (!page.alive || gifts.length === 0) return
    lanes.set(laneFor(0, 0))
    if (gifts.length < 2) return
    const timer = setTimeout(() => lanes.set((running) => [...running, ...laneFor(1, 0)]), SECOND_LANE_AFTER)
    page.onClose(() => clearTimeout(timer))
  }
  void load()

  return {
    lanes,
    /** Call this when the lane's banner has left the page. */
    next: (lane: number) =>
      lanes.set((all) => all.flatMap((one, place) => (place === lane ? laneFor(lane, one.run + 1) : [one]))),
  }
}
