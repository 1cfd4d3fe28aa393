import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { loadHotAgents } from './api'

/** The agents that everybody looks for. They stay for the next search, which shows them while the new ones load. */
export const hotAgents = perUser(() => asyncHolder(loadHotAgents))

/** For each opening of the search. The first time the list loads by itself. */
export function renewHotAgents() {
  if (hotAgents.state.get().loaded) setTimeout(hotAgents.refresh)
}
