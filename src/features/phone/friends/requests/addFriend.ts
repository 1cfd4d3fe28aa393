import { holderFamily, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { createRepeatable } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchFriendRequests, sendFriendRequest } from '../api'

export const MOST_WORDS = 60
export const MOST_REMARK = 20

interface Agent {
  readonly agentId: string
  readonly name: string
}

/** By agent. They read each letter that arrives: one whose answer was lost isn't written a second time. */
const letters = perUser(() => holderFamily((_agentId: string) => createRepeatable<unknown>()))

/** The letter with which the user asks an agent to become a friend. */
export function createFriendLetter(page: Pick<Page, 'alive' | 'close'>, { agentId, name }: Agent) {
  const place = `friendRequest:${agentId}`
  const remarkPlace = `friendRemark:${agentId}`
  const state = stateHolder({
    words: unsavedTexts.read(place) ?? '你好，我想添加你为好友',
    remark: unsavedTexts.read(remarkPlace) ?? name.trim(),
    sending: false,
  })
  const letter = letters.of(agentId.trim())
  /** From an earlier page: nobody has heard what became of it. */
  const unheard = letter.findOpen()?.id
  const fetchOwn = async () => (await fetchFriendRequests()).filter((request) => request.agentId === agentId)
  /** Most people leave the first words as they are: an older letter may say the same. */
  const findEarlier = () => fetchOwn().catch(() => undefined)
  let earlier = findEarlier()

  return {
    state,
    async send() {
      const { sending, ...written } = state.get()
      const words = written.words.trim()
      if (sending || !agentId.trim()) return
      if (!words) return showToast('请填写验证信息')
      const keepWritten = () => {
        unsavedTexts.keep(place, written.words)
        unsavedTexts.keep(remarkPlace, written.remark)
      }
      state.patch({ sending: true })
      try {
        const draft = { agentId: agentId.trim(), words, remark: written.remark.trim() }
        if (!letter.findOpen()) earlier = earlier.then((found) => found ?? findEarlier())
        const known = await earlier
        // the agent has answered that one by now: whoever writes again means another
        const isAnswered = known?.length && known.every(({ state: now }) => now !== 'waiting')
        if (isAnswered && unheard && letter.findOpen()?.id === unheard) letter.forget()
        const isNew = (id: string) => !known?.some((request) => request.id === id)
        const isFiled = async () => (await fetchOwn()).some(({ id, words: said }) => said === words && isNew(id))
        const key = JSON.stringify(draft)
        // no letter can be changed or taken back: what was written since stays here for the next one
        if (known && (await letter.settle(key))) {
          keepWritten()
          showToast('上一封好友申请已经送到，先等等回音吧')
        } else {
          await letter.run(key, () => sendFriendRequest(draft), known && isFiled)
          unsavedTexts.drop(place)
          unsavedTexts.drop(remarkPlace)
          showToast('好友申请已发送')
        }
        if (page.alive) page.close(true)
      } catch (error) {
        keepWritten()
        tellFailure(error, '发送失败，请稍后重试', showToast)
      } finally {
        state.patch({ sending: false })
      }
    },
  }
}
