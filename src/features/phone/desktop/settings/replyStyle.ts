import { asyncHolder, stateHolder } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { perUser } from '@/core/perUser'
import { changeSurely } from '@/shared/outbox'
import { fetchReplyStyle, saveReplyStyle } from './api'
import { type ReplyStyle, readReplyStyle } from './replyRecords'

/** After a lost answer: returns the style if it contains the change. */
async function findChanged(fields: Partial<ReplyStyle>): Promise<ReplyStyle | false> {
  const found = await fetchReplyStyle()
  return Object.entries(fields).every(([name, value]) => found[name as keyof ReplyStyle] === value) && found
}

export const replyStyle = perUser(() => {
  const style = asyncHolder(fetchReplyStyle)
  const isSaving = stateHolder(false)
  return {
    ...style,
    isSaving,
    /** The switch moves at once, and back if the request fails. Only call this while `isSaving` is false. */
    async change(fields: Partial<ReplyStyle>) {
      const old = style.state.get().value
      const next = { ...(old ?? readReplyStyle(undefined)), ...fields }
      isSaving.set(true)
      style.set(next)
      try {
        const saved = await changeSurely(
          () => saveReplyStyle(fields),
          () => findChanged(fields),
        )
        style.set(asJsonObject(saved) ? readReplyStyle(saved) : next)
      } catch (error) {
        // the old style was never loaded, so it is still unknown
        if (old) style.set(old)
        else style.reset()
        throw error
      } finally {
        isSaving.set(false)
      }
    },
  }
})
