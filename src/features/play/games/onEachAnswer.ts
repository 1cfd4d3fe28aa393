import type { Watchable } from '@/core/holders'
import type { FollowedState } from '@/shared/followRecord'

/** Hears each new state of a game, whoever has changed it, together with the one that was shown before. */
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
