import { isAppResumed } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'

export interface Flight<T> {
  readonly id: number
  readonly item: T
}

/** Things that fly over the room, such as hearts. CSS moves them, and they are removed when their animation ends. */
export function createFlights<T>(page: Pick<Page, 'isCurrent'>, most: number) {
  const all = stateHolder<readonly Flight<T>[]>([])
  let lastId = 0
  return {
    all: all as Watchable<readonly Flight<T>[]>,
    /** Does nothing while the room isn't visible. Otherwise everything would fly at once when the user returns. */
    launch(item: T) {
      if (all.get().length >= most || !page.isCurrent() || !isAppResumed()) return
      lastId++
      all.set((flights) => [...flights, { id: lastId, item }])
    },
    land: (id: number) => all.set((flights) => flights.filter((flight) => flight.id !== id)),
  }
}
