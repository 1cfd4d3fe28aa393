import { isFailureTold, isPhoneBindRequired } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { isAgentDelistedError } from '@/shared/delistedChats'
import { showEnergyShortNotice } from '@/shared/energyShortage'
import { readCardText } from '@/shared/messageText/cardText'
import { isRefusal } from '@/shared/outbox'
import { aiPricing } from '@/shared/pricing'
import { takeSuggestion } from '@/shared/talk/takeSuggestion'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast, tellFailure } from '@/ui/feedback'
import { editMessage, fetchRetellCandidates } from './api'
import type { RetellCandidates } from './chatState'
import type { ChatStore } from './chatStore'
import { reportReplyFailure } from './messageSender'
import { type PaidAnswer, paidAnswersFor } from './paidAnswers'
import { isEnergyShort } from './replyFailures'
import { longReply } from './replyOptions'
import { keepShownAnswers } from './shownAnswers'
import { isFinishedReply } from './timeline'

/** Until there is an answer, a repeated request for the same reply has the same id and is only paid once. */
const retellings = paidAnswersFor('retell', ({ id, place, key }) =>
  fetchRetellCandidates(place, key.startsWith('true|'), id),
)
/** Stored with the id of the reply. */
const shownWordings = keepShownAnswers('retell')

const NOTHING: RetellCandidates = { candidates: [], status: 'success' }

/** "重说": replaces the newest reply by another wording, from the service or from the user. */
export function createRetelling(chat: ChatStore, settled: Promise<unknown>) {
  const { agentId, state, page } = chat
  const retelling = stateHolder(NOTHING)
  const retellText = stateHolder('')
  /** The newest reply when the sheet was opened. Another one may arrive meanwhile. */
  let replyId: string | undefined

  const keyOf = (id: string | undefined) => `${longReply.get()}|${id}`
  const placeOf = (id: string) => `retell ${id}`
  retellText.watch((text) => {
    if (!replyId) return
    if (text) unsavedTexts.keep(placeOf(replyId), text)
    else unsavedTexts.drop(placeOf(replyId))
  })

  async function loadRetellCandidates(): Promise<void> {
    if (retelling.get().status === 'loading') return
    const mine = replyId
    const { candidates: before } = retelling.get()
    retelling.set({ candidates: [], status: 'loading' })
    await settled
    if (page.alive && mine === replyId) await follow(retellings.ask({ place: agentId, key: keyOf(mine) }), before)
  }

  async function follow(asked: PaidAnswer<string[]>, before: readonly string[] = []): Promise<void> {
    const mine = replyId
    // If the sheet belongs to another reply by now, the answer waits until this one is the newest again.
    const isWanted = () => page.alive && mine === replyId
    retelling.set({ candidates: [], status: 'loading' })
    try {
      const candidates = await asked.answer
      if (!isWanted()) return
      if (mine) await shownWordings.keep(mine, candidates)
      await asked.take()
      if (isWanted()) retelling.set({ candidates, status: 'success' })
    } catch (error) {
      if (!isWanted()) return
      await asked.take()
      if (isEnergyShort(error)) {
        retelling.set({ candidates: before, status: 'success' })
        showEnergyShortNotice(aiPricing.get().generationCost * (longReply.get() ? 2 : 1))
        return
      }
      // earlier wordings stay, because the user has paid for them. Only an empty sheet shows the failure itself
      const hasEarlier = before.length > 0
      retelling.set({ candidates: before, status: hasEarlier ? 'success' : 'error' })
      if (isAgentDelistedError(error) || isPhoneBindRequired(error)) reportReplyFailure(chat, error, '重说失败')
      // the sheet doesn't show the service's reason
      else if (hasEarlier || isRefusal(error)) tellFailure(error, '生成失败，请重试', showToast)
    }
  }

  async function showAgain(id: string): Promise<void> {
    const candidates = await shownWordings.find((about) => about === id)
    if (retelling.get() === NOTHING && id === replyId) retelling.set({ candidates, status: 'success' })
  }

  async function applyRetell(text: string): Promise<boolean> {
    const words = text.trim()
    if (!words) return false
    // cards are shown as plain text, but saved with their markup
    const content = retelling.get().candidates.find((candidate) => readCardText(candidate).trim() === words) ?? words
    haptic('medium')
    const reply = state.get().messages.find((message) => message.id === replyId && isFinishedReply(message))
    if (!reply) {
      showToast('没有可替换的智能体回复')
      return false
    }
    try {
      if (!(await editMessage(reply.id, content))) {
        showToast('重说回复保存失败，请稍后重试')
        return false
      }
    } catch (error) {
      // the user is told even after leaving the chat
      if (!isFailureTold(error)) showToast('重说回复保存失败，请检查网络后重试')
      return false
    }
    // the voice belongs to the old text
    chat.replaceMessage(reply.id, { ...reply, content, reasoning: '', voiceUrl: undefined })
    void shownWordings.drop(reply.id)
    unsavedTexts.drop(placeOf(reply.id))
    replyId = undefined
    return true
  }

  return {
    retelling,
    retellText,
    openRetelling(): boolean {
      if (state.get().busy) return false
      const newest = state.get().messages.find(isFinishedReply)?.id
      if (newest === replyId) return true
      replyId = newest
      retelling.set(NOTHING)
      retellText.set((newest && unsavedTexts.read(placeOf(newest))) || '')
      if (!newest) return true
      const unseen = retellings.findUnseen((place) => place === agentId, keyOf(newest))
      void (unseen ? follow(unseen) : showAgain(newest))
      return true
    },
    loadRetellCandidates,
    /** Puts a wording into the field, where the user can change it. */
    chooseRetelling(wording: string) {
      haptic('selection')
      takeSuggestion(page, retellText, retelling.get().candidates.map(readCardText), wording)
    },
    applyRetell,
  }
}
