import { asyncHolder, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { changeSurely } from '@/shared/outbox'
import { fetchModelSettings, saveReplyModel } from './api'
import type { ReplyModel } from './replyRecords'

/** Which model writes the agents' replies. */
export const replyModel = perUser(() => {
  const settings = asyncHolder(fetchModelSettings)
  const isSaving = stateHolder(false)
  return {
    ...settings,
    isSaving,
    /** Returns true if the model was changed. Rejects if that fails, and the old model stays selected. */
    async choose(model: ReplyModel): Promise<boolean> {
      if (isSaving.get() || model === settings.state.get().value?.selected) return false
      isSaving.set(true)
      try {
        const look = async () => {
          const found = await fetchModelSettings()
          return found.selected === model && found
        }
        settings.set(await changeSurely(() => saveReplyModel(model), look))
        return true
      } finally {
        isSaving.set(false)
      }
    },
  }
})
