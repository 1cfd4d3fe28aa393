import { apiErrorTextOr, hasCode } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, parseJson, textOf } from '@/core/json'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { keepWork } from '@/shared/keptWork'
import { isRefusal, isUnderWay, type OutboxEntry, patienceLeft, tellUnheardRefusal } from '@/shared/outbox'
import { isMainlandPhone, withoutBlanks } from '@/shared/phoneCodes'
import { fetchPhoneContacts, WRONG_NUMBER } from '@/shared/phoneContacts'
import { withoutLines } from '@/shared/talk/returnedWords'
import { createTalkStore } from '@/shared/talk/talkStore'
import { type Delivery, describeSilence, findDue, followOutbox, giveBack, markAnswers } from '@/shared/talk/unsentWords'
import { hideSnack, showSnack, tellFailure } from '@/ui/feedback'
import { fetchSmsConversations, fetchSmsMessages, SEND_FAILED } from './api'
import type { SmsExchange } from './records'
import { createShownTexts } from './shownTexts'
import { deliver, detailsOf, smsOutbox } from './smsOutbox'

const ENERGY_SHORT = 40201
const NOT_SENT = '短信没有发送成功'

export interface SmsThreadProps {
  /** Empty for a new message. */
  readonly conversationId: string
  readonly displayName: string
  readonly phoneNumber: string
  readonly avatarUrl?: string
}

/** The state of a conversation by text messages, or of a new message. */
export function createSmsThread(page: Page, first: SmsThreadProps) {
  const talk = createTalkStore(page)
  const party = stateHolder(first)
  const texts = createShownTexts(() => fetchSmsMessages(party.get().conversationId))
  const { served } = texts
  const sending = stateHolder(false)
  /** Messages that were sent from here, until the loaded ones contain them. */
  let sent: readonly Delivery[] = []
  /** The service was asked about all messages without a clear answer. */
  let isLookedUp = false
  /** The user is sending a message that isn't in the outbox yet. */
  let isBeginning = false
  let patience: ReturnType<typeof setTimeout> | undefined

  const numberOf = () => withoutBlanks(party.get().phoneNumber)

  function readOutbox() {
    const isHere = ({ place }: OutboxEntry) => place === numberOf()
    const known = sent.filter(({ entry }) => isHere(entry))
    sent = followOutbox(known, smsOutbox.state.get().filter(isHere)).filter(
      // a message that was answered elsewhere stays visible until the loaded ones contain it
      ({ entry, answer }) => !answer || entry.isFound || !texts.isLoaded(entry),
    )
  }

  function show() {
    readOutbox()
    const open = sent.filter(({ progress }) => progress !== 'settled')
    const isInSight = ({ entry, answer }: Delivery) => isUnderWay(entry) || (answer !== undefined && !entry.isFound)
    texts.show(open.filter(isInSight).map(({ entry }) => entry))
    const waiting = open.filter(({ entry, answer }) => !answer && isUnderWay(entry))
    const left = Math.max(0, ...waiting.map(({ entry }) => patienceLeft(entry)))
    sending.set(isBeginning || left > 0)
    clearTimeout(patience)
    if (left > 0 && page.alive) patience = setTimeout(show, left)
  }

  /** Stores unsent text for the next visit. */
  const kept = keepWork(page, {
    name: () => `sms:${party.get().conversationId ? party.get().phoneNumber : 'new'}`,
    state: talk.input,
    write() {
      const text = talk.input.get()
      return text.trim() ? JSON.stringify({ text, phoneNumber: party.get().phoneNumber }) : undefined
    },
  })

  /** If the first message to a number has failed, a new message starts with that number. */
  function findNumber() {
    const { conversationId, phoneNumber } = party.get()
    if (conversationId || phoneNumber) return
    const hasFailed = ({ state }: OutboxEntry) => state === 'refused' || (state === 'undelivered' && isLookedUp)
    const failed = smsOutbox.state.get().find((entry) => entry.details.isFirst === true && hasFailed(entry))
    if (failed) party.patch({ phoneNumber: failed.place })
  }

  function returnWords({ id, state }: OutboxEntry) {
    const taken = giveBack(smsOutbox, talk.input, id, sent)
    if (!taken) return
    void kept.update()
    if (state !== 'refused') tellUnheardRefusal({ text: taken.text, reason: describeSilence(taken) }, NOT_SENT)
  }

  /** Removes a text from the input because it has arrived after all, so that the user doesn't send it twice. */
  function takeOut({ id, text }: OutboxEntry) {
    void smsOutbox.settle(id)
    talk.input.set((typed) => withoutLines(typed, text))
  }

  function follow() {
    findNumber()
    readOutbox()
    for (const delivery of sent) {
      const { entry } = delivery
      const due = findDue(delivery, { isThere: texts.isLoaded(entry), isLookedUp })
      if (due === 'give back') returnWords(entry)
      if (due === 'take out') takeOut(entry)
    }
    show()
    if (sent.some(({ answer }) => answer === 'unread')) void catchUp()
  }

  /** Loads answers that didn't come to this page. */
  async function catchUp() {
    sent = markAnswers(sent, 'loading')
    if (party.get().conversationId) await served.refresh()
    else await findConversation()
    if (!party.get().conversationId || served.state.get().error) sent = markAnswers(sent, 'unread')
  }

  async function findConversation() {
    const all = await fetchSmsConversations().catch(() => [])
    const conversation = all.find(({ phoneNumber }) => phoneNumber === numberOf())
    if (conversation && page.alive) receive({ conversation, messages: [] })
  }

  function receive({ conversation, messages }: SmsExchange) {
    const before = party.get()
    party.set({
      conversationId: conversation.id ?? before.conversationId,
      displayName: conversation.name ?? before.displayName,
      phoneNumber: conversation.phoneNumber ?? before.phoneNumber,
      avatarUrl: conversation.avatarUrl ?? before.avatarUrl,
    })
    // the unsent text is now stored under the phone number
    void kept.update()
    texts.learn(messages)
    show()
    talk.view().scrollToNewest()
    // there may be older messages with this number
    if (!before.conversationId && conversation.id) void served.refresh()
  }

  /** Reports a refusal. After an unclear answer, the message stays visible until the service was asked about it. */
  function explain(error: unknown, text: string) {
    if (!isRefusal(error)) return
    // browsers repeat a request whose connection broke, and the refusal may only concern the repeat
    if (page.alive && party.get().conversationId) void served.refresh()
    if (!page.alive) tellUnheardRefusal({ text, reason: apiErrorTextOr(error, SEND_FAILED) }, NOT_SENT)
    else if (hasCode(error, ENERGY_SHORT))
      void showEnergyShortageDialog(apiErrorTextOr(error, '当前能量不足，暂时无法发送消息。'))
    else tellFailure(error, SEND_FAILED)
  }

  async function restore() {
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
    for (const { watch } of [smsOutbox.state, served.state]) page.onClose(watch(follow))
    await smsOutbox.lookAgain((place) => !party.get().phoneNumber || place === numberOf())
    isLookedUp = true
    if (page.alive) follow()
  }

  page.onClose(served.state.watch(show))
  page.onClose(() => clearTimeout(patience))
  void restore()
  return {
    ...talk,
    party: party as Watchable<SmsThreadProps>,
    served,
    contacts: asyncHolder(fetchPhoneContacts),
    /** Oldest first, with those that are being sent. */
    messages: texts.shown,
    sending: sending as Watchable<boolean>,
    /** Sets the recipient. The name is only known if the user has chosen a contact. */
    address: (phoneNumber: string, displayName = '') => party.patch({ phoneNumber, displayName }),

    async send() {
      const place = numberOf()
      const text = talk.input.get().trim()
      if (!isMainlandPhone(place)) return showSnack(WRONG_NUMBER)
      if (!text || sending.get()) return
      haptic('light')
      // hides the error of the last message
      hideSnack()
      isBeginning = true
      talk.input.set('')
      talk.view().blurInput()
      talk.view().scrollToNewest()
      const details = detailsOf(texts.readArrived(), !party.get().conversationId)
      show()
      try {
        await smsOutbox.send({ place, key: text, text, details }, async (entry, line) => {
          // from here on, the outbox entry decides how long `sending` is true
          isBeginning = false
          texts.say(entry)
          // the text is in the outbox now, so it must no longer be stored as unsent
          void kept.update()
          const exchange = await deliver(entry, line)
          // the user may have sent more messages meanwhile, and only the service knows the order
          if (page.alive && patienceLeft(entry) === 0 && party.get().conversationId) await served.refresh()
          if (!page.alive) return
          sent = sent.map((one) => (one.entry.id === entry.id ? { ...one, progress: 'settled' } : one))
          receive(exchange)
        })
      } catch (error) {
        explain(error, text)
      } finally {
        isBeginning = false
        show()
      }
    },
  }
}

export type SmsThread = ReturnType<typeof createSmsThread>
