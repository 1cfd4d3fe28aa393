import type { Watchable } from '@/core/holders'
import type { FollowedState } from '@/shared/followRecord'

/** Calls `hear` with each new state of a game, no matter what has changed it, and with the one before. */
export function onEachAnswer<Game>(
  state: Watchable<FollowedState<Game>>,
  hear: (now: Game, before: Game | undefined) => void,
) {
  let last: Game | undefined
  state.watch(({ value: now }) => {
    if (!now || now === last) return
    const before = last
    last = now
    hear(now, before)
  })
}
