import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { loadHotAgents } from './api'

/** The most popular agents. They are kept, so that the next search can show them while newer ones are loading. */
export const hotAgents = perUser(() => asyncHolder(loadHotAgents))

/** Call this whenever the search opens. The first time, `useLoaded` loads the list. */
export function renewHotAgents() {
  if (hotAgents.state.get().loaded) setTimeout(hotAgents.refresh)
}
