import { asyncHolder, stateHolder } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { perUser } from '@/core/perUser'
import { setSurely } from '@/shared/outbox'
import { fetchReplyStyle, saveReplyStyle } from './api'
import { type ReplyStyle, readReplyStyle } from './replyRecords'

export const replyStyle = perUser(() => {
  const style = asyncHolder(fetchReplyStyle)
  const isSaving = stateHolder(false)
  return {
    ...style,
    isSaving,
    /** The switch moves at once, and back when it fails. One change at a time. */
    async change(fields: Partial<ReplyStyle>) {
      const old = style.state.get().value
      const next = { ...(old ?? readReplyStyle(undefined)), ...fields }
      isSaving.set(true)
      style.set(next)
      try {
        const saved = await setSurely(() => saveReplyStyle(fields))
        style.set(asJsonObject(saved) ? readReplyStyle(saved) : next)
      } catch (error) {
        // what was never read is still unknown
        if (old) style.set(old)
        else style.reset()
        throw error
      } finally {
        isSaving.set(false)
      }
    },
  }
})
