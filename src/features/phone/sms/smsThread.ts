import { apiErrorTextOr, hasCode } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, parseJson, textOf } from '@/core/json'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { keepWork } from '@/shared/keptWork'
import { isRefusal, type OutboxEntry, setSurely, tellUnheardRefusal } from '@/shared/outbox'
import { isMainlandPhone, withoutBlanks } from '@/shared/phoneCodes'
import { WRONG_NUMBER } from '@/shared/phoneContacts'
import { createTalkStore } from '@/shared/talk/talkStore'
import { showSnack, tellFailure } from '@/ui/feedback'
import { fetchSmsMessages, SEND_FAILED, sendSms } from './api'
import type { SmsExchange, SmsMessage } from './records'
import { smsOutbox } from './smsOutbox'

const ENERGY_SHORT = 40201

export interface SmsThreadProps {
  /** Empty: a new text, to a number that is still to be typed. */
  readonly conversationId: string
  readonly displayName: string
  readonly phoneNumber: string
  readonly avatarUrl?: string
}

const isUnderWay = ({ state }: OutboxEntry) => state === 'sending' || state === 'doubtful'

const showEntry = ({ id, text, at }: OutboxEntry): SmsMessage => ({
  id: `local-${id}`,
  isMine: true,
  content: text,
  time: new Date(at),
})

/** One conversation by text messages, or the first text to somebody. */
export function createSmsThread(page: Page, first: SmsThreadProps) {
  const talk = createTalkStore(page)
  const party = stateHolder(first)
  const served = asyncHolder(() => fetchSmsMessages(party.get().conversationId))
  const messages = stateHolder<readonly SmsMessage[]>([])
  const sending = stateHolder(false)
  /** Came with answers. A load that began before may not have them. */
  let recent: readonly SmsMessage[] = []
  /** Sent from here and answered: the outbox lets go of them a moment later. */
  const answered = new Set<string>()
  let open: readonly OutboxEntry[] = []

  const here = () => {
    const number = withoutBlanks(party.get().phoneNumber)
    return smsOutbox.state.get().filter(({ id, place }) => place === number && !answered.has(id))
  }

  function show() {
    const known = served.state.get().value ?? []
    const news = recent.filter(({ id }) => !known.some((message) => message.id === id))
    messages.set([...known, ...news, ...here().filter(isUnderWay).map(showEntry)])
  }

  /** Words that didn't go out stand in front of what was typed since, also those of an earlier visit. */
  function takeBack() {
    const { conversationId, phoneNumber } = party.get()
    const isBlank = !conversationId && !phoneNumber
    const failed = isBlank ? smsOutbox.state.get().filter(({ details }) => details.isFirst === true) : here()
    for (const { id, place } of failed) {
      if (isBlank && party.get().phoneNumber && party.get().phoneNumber !== place) continue
      const taken = smsOutbox.take(id)
      if (!taken) continue
      party.patch({ phoneNumber: place })
      talk.returnText(taken.text)
    }
  }

  function follow() {
    takeBack()
    const now = here()
    // Answered for a page that was left: only the service knows what was said.
    const isNews = open.some(({ id }) => !answered.has(id) && !now.some((entry) => entry.id === id))
    open = now.filter(isUnderWay)
    show()
    if (isNews && party.get().conversationId) void served.refresh()
  }

  function receive({ conversation, messages: news }: SmsExchange) {
    const before = party.get()
    party.set({
      conversationId: conversation.id ?? before.conversationId,
      displayName: conversation.name ?? before.displayName,
      phoneNumber: conversation.phoneNumber ?? before.phoneNumber,
      avatarUrl: conversation.avatarUrl ?? before.avatarUrl,
    })
    recent = [...recent, ...news]
    show()
    talk.view().scrollToNewest()
    // somebody may have written to this number before
    if (!before.conversationId && conversation.id) void served.refresh()
  }

  async function explain(error: unknown, text: string) {
    if (!page.alive) {
      const reason = isRefusal(error) ? apiErrorTextOr(error, SEND_FAILED) : '没有收到回应'
      return tellUnheardRefusal({ text, reason }, '短信没有发送成功')
    }
    if (hasCode(error, ENERGY_SHORT))
      return showEnergyShortageDialog(apiErrorTextOr(error, '当前能量不足，暂时无法发送消息。'))
    if (isRefusal(error)) return tellFailure(error, SEND_FAILED)
    showSnack('没等到回应，短信可能已经发出。再发一次不会重复')
  }

  /** What stands in the input when the page is left waits there for the next visit. */
  async function keepWords() {
    const kept = keepWork(page, {
      name: () => `sms:${party.get().conversationId ? party.get().phoneNumber : 'new'}`,
      state: talk.input,
      write() {
        const text = talk.input.get()
        return text.trim() ? JSON.stringify({ text, phoneNumber: party.get().phoneNumber }) : undefined
      },
    })
    const left = await kept.start()
    if (!page.alive) return
    if (left) {
      const { text, phoneNumber } = asJsonObject(parseJson(left)) ?? {}
      if (!party.get().phoneNumber) party.patch({ phoneNumber: textOf(phoneNumber) })
      talk.returnText(textOf(text))
    }
    await smsOutbox.ready()
    if (!page.alive) return
    follow()
    page.onClose(smsOutbox.state.watch(follow))
  }

  page.onClose(served.state.watch(show))
  void keepWords()
  return {
    ...talk,
    party: party as Watchable<SmsThreadProps>,
    served,
    /** Oldest first, with what is on its way. */
    messages: messages as Watchable<readonly SmsMessage[]>,
    sending: sending as Watchable<boolean>,
    address: (phoneNumber: string) => party.patch({ phoneNumber }),

    async send() {
      const { phoneNumber, conversationId } = party.get()
      const place = withoutBlanks(phoneNumber)
      const text = talk.input.get().trim()
      if (!isMainlandPhone(place)) return showSnack(WRONG_NUMBER)
      if (!text || sending.get() || here().some(isUnderWay)) return
      haptic('light')
      sending.set(true)
      talk.input.set('')
      talk.view().blurInput()
      talk.view().scrollToNewest()
      try {
        await smsOutbox.send({ place, key: text, text, details: { isFirst: !conversationId } }, async ({ id }) => {
          const exchange = await setSurely(() => sendSms(place, text, id))
          answered.add(id)
          if (page.alive) receive(exchange)
        })
      } catch (error) {
        void explain(error, text)
      } finally {
        sending.set(false)
      }
    },
  }
}

export type SmsThread = ReturnType<typeof createSmsThread>
