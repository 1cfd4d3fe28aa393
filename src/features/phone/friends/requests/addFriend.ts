import { asyncHolder, holderFamily, stateHolder } from '@/core/holders'
import { readTime } from '@/core/json'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { createRepeatable } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast, tellFailure } from '@/ui/feedback'
import { type FriendRequestDraft, fetchFriendRequests, sendFriendRequest } from '../api'

export const MOST_WORDS = 60
export const MOST_REMARK = 20

interface Agent {
  readonly agentId: string
  readonly name: string
}

/** One for each agent. The agent reads every request, so one whose answer got lost mustn't be sent twice. */
const letters = perUser(() => holderFamily((_agentId: string) => createRepeatable<unknown>()))

const fetchSentTo = async (agentId: string) =>
  (await fetchFriendRequests()).filter((request) => request.agentId === agentId)

/** Also compares the time, because most users keep the default text, so older requests can be the same. */
const hasArrived = async ({ agentId, words }: FriendRequestDraft, sentAt: number) =>
  (await fetchSentTo(agentId)).some(
    (request) =>
      request.words === words && (readTime(request.createdAt)?.getTime() ?? sentAt) > sentAt - CLOCK_ERROR_MS,
  )

/** The form for a friend request. */
export function createFriendLetter(page: Pick<Page, 'alive' | 'close'>, agent: Agent) {
  const agentId = agent.agentId.trim()
  const place = `friendRequest:${agentId}`
  const remarkPlace = `friendRemark:${agentId}`
  const readWritten = () => ({
    words: unsavedTexts.read(place) ?? '你好，我想添加你为好友',
    remark: unsavedTexts.read(remarkPlace) ?? agent.name.trim(),
  })
  const state = stateHolder({ ...readWritten(), sending: false })
  const letter = letters.of(agentId)
  // after a reload, the texts are loaded later than this page
  const opened = state.get()
  void unsavedTexts.ready().then(() => state.get() === opened && state.patch(readWritten()))

  /** If the agent has decided on all earlier requests, the next one is new, even if its text is the same. */
  async function forgetAnswered() {
    const sent = await fetchSentTo(agentId)
    if (sent.length > 0 && sent.every((request) => request.state !== 'waiting')) letter.forget()
  }
  const isReady = letter.findOpen() && forgetAnswered().catch(console.debug)

  return {
    state,
    /** All requests to this agent, answered or not. */
    earlier: asyncHolder(() => fetchSentTo(agentId)),
    /** The text is stored at once, so it is still there if the user leaves, sending fails, or the session ends. */
    writeWords(words: string) {
      state.patch({ words })
      unsavedTexts.keep(place, words)
    },
    writeRemark(remark: string) {
      state.patch({ remark })
      unsavedTexts.keep(remarkPlace, remark)
    },
    async send() {
      const { sending, ...written } = state.get()
      const words = written.words.trim()
      if (sending || !agentId) return
      if (!words) return showToast('请填写验证信息')
      state.patch({ sending: true })
      try {
        await isReady
        const draft = { agentId, words, remark: written.remark.trim() }
        const key = JSON.stringify(draft)
        const sentAt = serviceTime()
        // The last request has arrived after all. It can't be changed, so the new text stays for the next one.
        if (await letter.settle(key)) showToast('上一封好友申请已经送到，先等等回音吧')
        else {
          await letter.run(
            key,
            () => sendFriendRequest(draft),
            () => hasArrived(draft, sentAt),
          )
          unsavedTexts.drop(place)
          unsavedTexts.drop(remarkPlace)
          showToast('好友申请已发送')
        }
        if (page.alive) page.close(true)
      } catch (error) {
        tellFailure(error, '发送失败，请稍后重试', showToast)
      } finally {
        state.patch({ sending: false })
      }
    },
  }
}
