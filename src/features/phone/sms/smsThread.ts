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
import { createUnsentPlaces } from '@/shared/talk/unsentPlaces'
import { hideSnack, showSnack, tellFailure } from '@/ui/feedback'
import { fetchSmsConversations, fetchSmsMessages, SEND_FAILED } from './api'
import type { SmsExchange, SmsMessage } from './records'
import { deliver, detailsOf, findSent, smsOutbox } from './smsOutbox'

const ENERGY_SHORT = 40201

export interface SmsThreadProps {
  /** Empty: a new text, to a number that is still to be typed. */
  readonly conversationId: string
  readonly displayName: string
  readonly phoneNumber: string
  readonly avatarUrl?: string
}

const NOT_SENT = '短信没有发送成功'

const bubbleId = ({ id }: OutboxEntry) => `local-${id}`

const showEntry = (entry: OutboxEntry): SmsMessage => ({
  id: bubbleId(entry),
  isMine: true,
  content: entry.text,
  time: new Date(entry.at),
})

/** One conversation by text messages, or the first text to somebody. */
export function createSmsThread(page: Page, first: SmsThreadProps) {
  const talk = createTalkStore(page)
  const party = stateHolder(first)
  const served = asyncHolder(() => fetchSmsMessages(party.get().conversationId))
  const messages = stateHolder<readonly SmsMessage[]>([])
  const sending = stateHolder(false)
  const places = createUnsentPlaces<SmsMessage>()
  /** Came with answers. A load that began before may not have them. */
  let recent: readonly SmsMessage[] = []
  /** Sent from here and answered: the outbox lets go of them a moment later. */
  const answered = new Set<string>()
  let open: readonly OutboxEntry[] = []
  /** Answered, but not for this page: only the service knows what was said. They stay in sight until it has been asked. */
  let awaited: readonly OutboxEntry[] = []
  /** Before that, what seems undelivered may have arrived long ago. */
  let isLookedUp = false
  let isSending = false
  let patience: ReturnType<typeof setTimeout> | undefined

  const here = () => {
    const number = withoutBlanks(party.get().phoneNumber)
    return smsOutbox.state.get().filter(({ id, place }) => place === number && !answered.has(id))
  }

  /** With what the service doesn't have yet. */
  function addUnsent(said: readonly SmsMessage[], entries: readonly OutboxEntry[]) {
    const unsent = entries.filter((entry) => {
      const sent = findSent(said, entry)
      if (sent) places.settle(bubbleId(entry), sent.id)
      return !sent
    })
    unsent.sort((one, other) => one.at - other.at)
    return places.insert(
      said,
      unsent.map((entry) => ({ message: showEntry(entry), after: textOf(entry.details.after) })),
    )
  }

  function show() {
    const known = served.state.get().value ?? []
    const news = recent.filter(({ id }) => !known.some((message) => message.id === id))
    const underWay = here().filter(isUnderWay)
    awaited = awaited.filter((entry) => !findSent(known, entry))
    messages.set(addUnsent([...known, ...news], [...awaited, ...underWay]))
    const left = Math.max(0, ...underWay.map(patienceLeft))
    sending.set(isSending || left > 0)
    clearTimeout(patience)
    if (left > 0 && page.alive) patience = setTimeout(show, left)
  }

  /** What stands in the input when the page is left waits there for the next visit. */
  const kept = keepWork(page, {
    name: () => `sms:${party.get().conversationId ? party.get().phoneNumber : 'new'}`,
    state: talk.input,
    write() {
      const text = talk.input.get()
      return text.trim() ? JSON.stringify({ text, phoneNumber: party.get().phoneNumber }) : undefined
    },
  })

  /** Words that didn't go out stand in front of what was typed since, also those of an earlier visit. */
  function takeBack() {
    const { conversationId, phoneNumber } = party.get()
    const isBlank = !conversationId && !phoneNumber
    const failed = isBlank ? smsOutbox.state.get().filter(({ details }) => details.isFirst === true) : here()
    for (const { id, place, state } of failed) {
      const isOthers = isBlank && party.get().phoneNumber && party.get().phoneNumber !== place
      const taken = isOthers || (state === 'undelivered' && !isLookedUp) ? undefined : smsOutbox.take(id)
      if (!taken) continue
      party.patch({ phoneNumber: place })
      const earlier = failed.filter((one) => one.state === 'returned' && one.at < taken.at)
      talk.returnText(
        taken.text,
        earlier.map((one) => one.text),
      )
      void kept.update()
      const reason = taken.isOffline ? '网络连接失败' : '没有收到回应'
      if (state !== 'refused') tellUnheardRefusal({ text: taken.text, reason }, NOT_SENT)
    }
  }

  /** What came back may have arrived after all, and is not to be said twice. */
  function dropArrived() {
    const known = served.state.get().value ?? []
    for (const entry of here()) {
      if (entry.state !== 'returned' || !findSent(known, entry)) continue
      void smsOutbox.settle(entry.id)
      talk.input.set((typed) => withoutLines(typed, entry.text))
    }
  }

  function follow() {
    takeBack()
    dropArrived()
    const now = here()
    const gone = open.filter(({ id }) => !answered.has(id) && !now.some((entry) => entry.id === id))
    open = now.filter(isUnderWay)
    awaited = [...awaited, ...gone]
    show()
    if (gone.length > 0 || now.some(({ isFound }) => isFound)) void catchUp()
  }

  async function catchUp() {
    const { conversationId, phoneNumber } = party.get()
    if (conversationId) return served.refresh()
    const all = await fetchSmsConversations().catch(() => [])
    const conversation = all.find((one) => one.phoneNumber === withoutBlanks(phoneNumber))
    if (conversation && page.alive) receive({ conversation, messages: [] })
  }

  function receive({ conversation, messages: news }: SmsExchange) {
    const before = party.get()
    party.set({
      conversationId: conversation.id ?? before.conversationId,
      displayName: conversation.name ?? before.displayName,
      phoneNumber: conversation.phoneNumber ?? before.phoneNumber,
      avatarUrl: conversation.avatarUrl ?? before.avatarUrl,
    })
    // they are kept under another name now
    void kept.update()
    recent = [...recent, ...news.filter(({ id }) => !recent.some((known) => known.id === id))]
    show()
    talk.view().scrollToNewest()
    // somebody may have written to this number before
    if (!before.conversationId && conversation.id) void served.refresh()
  }

  /** Without a clear answer the text stays in sight until the service has been asked. */
  function explain(error: unknown, text: string) {
    if (!isRefusal(error)) return
    // a browser repeats what broke off, and the refusal may only be that of the repeat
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
    page.onClose(smsOutbox.state.watch(follow))
    await smsOutbox.lookAgain((place) => !party.get().phoneNumber || place === withoutBlanks(party.get().phoneNumber))
    isLookedUp = true
    if (page.alive) follow()
  }

  page.onClose(
    served.state.watch(() => {
      show()
      dropArrived()
    }),
  )
  page.onClose(() => clearTimeout(patience))
  void restore()
  return {
    ...talk,
    party: party as Watchable<SmsThreadProps>,
    served,
    contacts: asyncHolder(fetchPhoneContacts),
    /** Oldest first, with what is on its way. */
    messages: messages as Watchable<readonly SmsMessage[]>,
    sending: sending as Watchable<boolean>,
    /** The name is known when a contact was chosen. */
    address: (phoneNumber: string, displayName = '') => party.patch({ phoneNumber, displayName }),

    async send() {
      const { phoneNumber, conversationId } = party.get()
      const place = withoutBlanks(phoneNumber)
      const text = talk.input.get().trim()
      if (!isMainlandPhone(place)) return showSnack(WRONG_NUMBER)
      if (!text || sending.get()) return
      haptic('light')
      // what was wrong with the last one isn't wrong with this
      hideSnack()
      isSending = true
      talk.input.set('')
      talk.view().blurInput()
      talk.view().scrollToNewest()
      const details = detailsOf([...(served.state.get().value ?? []), ...recent], !conversationId)
      show()
      try {
        await smsOutbox.send({ place, key: text, text, details }, async (entry, line) => {
          // from here on the entry tells how long to wait
          isSending = false
          places.say(bubbleId(entry), messages.get().findLast(({ id }) => id !== bubbleId(entry))?.id ?? '')
          // an app that ends now would find the words here as well
          void kept.update()
          const exchange = await deliver(entry, line)
          // more may have been said meanwhile, and only the service knows the order
          if (page.alive && patienceLeft(entry) === 0 && party.get().conversationId) await served.refresh()
          if (!page.alive) return
          receive(exchange)
          answered.add(entry.id)
        })
      } catch (error) {
        explain(error, text)
      } finally {
        isSending = false
        show()
      }
    },
  }
}

export type SmsThread = ReturnType<typeof createSmsThread>
