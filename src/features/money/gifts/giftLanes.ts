import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { fetchGiftFeed, type GiftEvent } from '@/shared/gifts'

export interface GiftLane {
  readonly gift: GiftEvent
  /** Changes with each run, so that the banner glides anew. */
  readonly run: number
}

const SECOND_LANE_AFTER = 4000

/** Which gifts glide over an agent's page: two lanes take turns through the list. */
export function createGiftLanes(page: Pick<Page, 'alive' | 'onClose'>, agentId: string) {
  const lanes = stateHolder<readonly GiftLane[]>([])
  let gifts: readonly GiftEvent[] = []
  const laneFor = (lane: number, run: number): GiftLane[] => {
    const gift = gifts[(lane + 2 * run) % gifts.length]
    return gift ? [{ gift, run }] : []
  }

  async function load() {
    // a decoration: without an answer there is none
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
    /** A banner has left the page. */
    next: (lane: number) =>
      lanes.set((all) => all.flatMap((one, place) => (place === lane ? laneFor(lane, one.run + 1) : [one]))),
  }
}
