import { stateHolder, type Watchable } from '@/core/holders'
import { type JsonObject, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { session } from '@/core/session'
import { haptic } from '@/platform/phone'
import { checkConversationSummary } from '@/shared/archives'
import {
  awaitConversationChanges,
  followConversationChanges,
  watchConversationChanges,
} from '@/shared/conversationChanges'
import { openDelistedChat } from '@/shared/delistedChats'
import {
  type FeatureOutbox,
  isRefusal,
  isRunning,
  type OutboxEntry,
  patienceLeft,
  setSurely,
  tellUnheardRefusal,
} from '@/shared/outbox'
import { withoutLines, withReturned } from '@/shared/talk/returnedWords'
import { createUnsentPlaces } from '@/shared/talk/unsentPlaces'
import { showToast, tellFailure } from '@/ui/feedback'
import type { Exchange } from './api'
import { createMessageReader, fillScreen, isLong, type MessageReader } from './messageReader'
import type { MicroChatMessage } from './records/message'
import { joinMessages, keepSame, settleTransfer } from './records/messageList'
import type { Sticker } from './records/sticker'
import { createReplyPlay } from './replyPlay'
import { countRepeat, endRepeats, followDelivery, followRequest, isRepeated, takeDueRepeats } from './requestProgress'
import { bubbleOf, findSent, hasBubble, isUnderWay, placeNow, placeOf, type Road, requestIdOf } from './roads'
import { type ChatPartner, createServerDraft } from './serverDraft'

export interface ConversationState {
  /** Oldest first; what is on its way stands at the end. The same list as long as nothing in it has changed. */
  readonly messages: readonly MicroChatMessage[]
  readonly status: 'loading' | 'success' | 'error'
  readonly error?: unknown
  readonly isTyping: boolean
  /** Until the last reply is shown. The user may type meanwhile. */
  readonly isBusy: boolean
}

/** What a message brings along besides itself, gathered while it is on its way already. */
export type MessageFacts = () => Promise<JsonObject>

type Turn = readonly MicroChatMessage[]

/** Something that isn't said in words, such as a poke. */
export interface Deed {
  readonly messageType: string
  /** The same deed once more is a repeat until it has been answered. */
  readonly key: string
  /** What its bubble shows meanwhile. */
  readonly shown?: Partial<MicroChatMessage>
  /** Answers what is new in the conversation; nothing when only a load can tell. */
  request(requestId: string, exchange: Exchange): Promise<Turn | undefined>
}

interface Parcel {
  readonly box: FeatureOutbox
  readonly key: string
  readonly text?: string
  readonly message: JsonObject
}

type SendEntry = (entry: OutboxEntry, exchange: Exchange) => Promise<Turn | undefined>

type TurnListener = (turn: Turn) => void

/** Between two tries to fetch what was answered elsewhere. */
const [SHORT_PAUSE, LONGEST_PAUSE] = [3000, 30_000]

const EMPTY: ConversationState = { messages: [], status: 'loading', isTyping: false, isBusy: false }

/** What a conversation that was closed showed: it begins with that when it is opened again. */
interface Remembered {
  readonly served: readonly MicroChatMessage[]
  readonly reader: MessageReader
}

interface ConversationOptions {
  readonly road: Road
  readonly id: string
  readonly partnerOf: () => ChatPartner
  readonly isInFront: () => boolean
  readonly remembered: Remembered | undefined
}

/** Its answer was lost: the outbox asks until it is found, or until it is time to send the same once more. */
const findOutcome = ({ state }: FeatureOutbox, id: string): Promise<'arrived' | 'failed' | 'due'> =>
  new Promise((tell) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const end = (outcome: 'arrived' | 'failed' | 'due') => {
      clearTimeout(timer)
      stop()
      tell(outcome)
    }
    const look = (entries: readonly OutboxEntry[]) => {
      const entry = entries.find((one) => one.id === id)
      if (!entry || !isUnderWay(entry)) return end(entry ? 'failed' : 'arrived')
      clearTimeout(timer)
      timer = setTimeout(() => !isRunning(entry) && countRepeat(entry) && end('due'), patienceLeft(entry))
    }
    const stop = state.watch(look)
    look(state.get())
  })

/** As they were first said. */
const inOrder = (one: OutboxEntry, other: OutboxEntry) => Number(one.details.sentAt) - Number(other.details.sentAt)

/** What the last user has begun is nothing to tell the next one. */
const untold = new Promise<never>(() => {})

function createConversation({ road, id, partnerOf, isInFront, remembered }: ConversationOptions) {
  const { outbox } = road
  const boxes = road.deeds ? [outbox, road.deeds] : [outbox]
  const place = placeOf(road, id)
  const state = stateHolder<ConversationState>(
    remembered ? { ...EMPTY, status: 'success', messages: remembered.served } : EMPTY,
  )
  const input = stateHolder('')
  const draft = createServerDraft({ draftType: road.draftType, targetId: id }, input, partnerOf)
  const replies = createReplyPlay({
    longestPause: road.longestPause,
    nameOfAgent: () => partnerOf().name,
    changed: show,
    shown(reply) {
      if (isInFront()) haptic('light')
      served = settleTransfer(served, reply)
    },
  })
  const turnListeners = new Set<TurnListener>()
  const reader = remembered?.reader ?? createMessageReader()
  /** What the service has. */
  let served = remembered?.served ?? []
  /** As the newest load had it. */
  let lastRead: readonly MicroChatMessage[] = []
  /** False while only the newest have been read. */
  let isWhole = remembered !== undefined
  /** Came as answers since the newest load began, which may not have them. */
  let recent: readonly MicroChatMessage[] = []
  let entries: readonly OutboxEntry[] = []
  /** How far what was sent from here has come. Nothing has to be fetched for what is settled. */
  const progress = new Map<string, 'sent' | 'delivered' | 'settled'>()
  const places = createUnsentPlaces<MicroChatMessage>()
  /** Sent in a conversation that has since been cleared, or given way to another one. */
  const former = new Set<string>()
  /** Those whose answer the running load will bring. */
  let awaited: readonly OutboxEntry[] = []
  /** Before that, what seems undelivered may have been answered long ago, and the stored draft isn't there. */
  let isLookedUp = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let patience: ReturnType<typeof setTimeout> | undefined
  let pause = SHORT_PAUSE
  let loads = 0
  /** A load that began before one of these doesn't have it. */
  let revisions = 0
  let openings = 0
  let isClosed = false

  /** Also before the app was closed. */
  const isDelivered = (entry: OutboxEntry) => progress.get(entry.id) === 'delivered' || findSent(served, entry) >= 0

  const findOpen = () => entries.filter(({ id, isHidden }) => !former.has(id) && !isHidden)

  /** Where the service has it. */
  function locate(entry: OutboxEntry): number {
    const place = findSent(served, entry)
    const own = served[place]
    if (own) places.settle(entry.id, own.id)
    return place
  }

  /** What the service doesn't have yet stands among them. */
  function addBubbles(messages: readonly MicroChatMessage[]): readonly MicroChatMessage[] {
    const unsent = findOpen().filter((entry) => hasBubble(entry) && locate(entry) < 0)
    if (unsent.length === 0) return messages
    const bubbles = unsent.sort(inOrder).map((entry) => {
      return { message: bubbleOf(entry, isDelivered(entry)), after: textOf(entry.details.after) }
    })
    return places.insert(messages, bubbles)
  }

  function show() {
    if (isClosed) return
    const open = findOpen()
    const waiting = open.filter((entry) => isUnderWay(entry) && patienceLeft(entry) > 0)
    clearTimeout(patience)
    if (waiting.length > 0) patience = setTimeout(losePatience, Math.min(...waiting.map(patienceLeft)))
    const isAwaited = waiting.some((entry) => entry.details.messageType !== 'STICKER' && !isRepeated(entry))
    state.patch({
      messages: addBubbles(replies.uncovered(served)),
      isBusy: isAwaited || replies.isPlaying(),
      isTyping: open.some((entry) => isUnderWay(entry) && isDelivered(entry)) || replies.isTyping(),
    })
  }

  function losePatience() {
    const wasBusy = state.get().isBusy
    follow()
    if (wasBusy && !state.get().isBusy && isInFront())
      showToast('回复有点慢，可以先继续聊，收到后会自动显示', { long: true })
  }

  const here = () => boxes.flatMap(({ state }) => state.get()).filter((entry) => entry.place === place)
  /** What has been answered without this page: it stays in sight until a load brings what came of it. */
  const findAnswered = () => {
    const all = here()
    return entries.filter(({ id, state }) => {
      const isOpen = state !== 'returned' && state !== 'refused' && progress.get(id) !== 'settled'
      return isOpen && !all.some((entry) => entry.id === id)
    })
  }
  const findUnread = () => [...findAnswered(), ...here().filter(({ isFound }) => isFound)]
  const note = () => {
    entries = [...findAnswered(), ...here()]
  }

  const forget = (id: string) => {
    progress.set(id, 'settled')
    void outbox.settle(id)
  }

  const tellTurn = (turn: readonly MicroChatMessage[]) => {
    for (const listener of turnListeners) listener(turn)
  }

  /** The words go back in front of what was typed since. */
  function takeBack({ id }: OutboxEntry) {
    const taken = outbox.take(id)
    if (taken?.text) {
      const earlier = here().filter((one) => one.state === 'returned' && inOrder(one, taken) < 0)
      const texts = earlier.sort(inOrder).map((one) => one.text)
      returnText(taken.text, texts)
      void draft.save()
      const { text, reason } = taken
      // Whoever has sent it from here hears of a refusal at once.
      if (endRepeats(taken) || !progress.has(id) || !reason)
        tellUnheardRefusal({ text, reason: reason || '没有收到回应' }, '上一条没有发送成功')
    }
    // In another conversation the same words are a new message.
    if (former.has(id)) forget(id)
  }

  const returnText = (text: string, earlier?: readonly string[]) =>
    input.set((typed) => withReturned(typed, text, earlier))

  function follow() {
    if (isClosed) return
    note()
    if (state.get().status !== 'success') return
    show()
    if (!isWhole) return
    for (const entry of here()) {
      const isSent = findSent(served, entry) >= 0
      if (isSent && entry.state === 'returned' && isLookedUp) {
        // It had arrived after all, and is not to be said twice. The same words once more are a new message.
        input.set((typed) => withoutLines(typed, entry.text))
        forget(entry.id)
      }
      const isBack = entry.state === 'refused' || (entry.state === 'undelivered' && isLookedUp)
      const isWaiting = isBack && entry.text && !isSent
      if (isWaiting || (former.has(entry.id) && !isUnderWay(entry))) takeBack(entry)
    }
    if (findUnread().some(({ id }) => !awaited.some((entry) => entry.id === id))) void load()
    if (isLookedUp) for (const entry of takeDueRepeats(outboxHere())) void repeat(entry)
  }

  const outboxHere = () => outbox.state.get().filter((entry) => entry.place === place && !former.has(entry.id))

  async function repeat(entry: OutboxEntry) {
    try {
      await dispatch({ ...entry, box: outbox, message: entry.details }, road.send)
      checkSummary(entry)
    } catch {
      // the entry tells what has become of it
    }
  }

  /** Of several loads the newest counts. What is shown stays when it fails; then this answers why. */
  const load = () => fetchAll(false)

  async function fetchAll(isMereLook: boolean): Promise<unknown> {
    const mine = ++loads
    const knownRevisions = revisions
    const isNewest = () => !isClosed && mine === loads
    clearTimeout(timer)
    recent = []
    note()
    awaited = findUnread()
    if (state.get().status === 'error') state.patch({ status: 'loading', error: undefined })
    try {
      await outbox.ready()
      await awaitConversationChanges(place)
      note()
      const isFirst = () => isNewest() && state.get().status !== 'success'
      const lines = await road.load(id, isFirst() ? (newest) => isFirst() && showNewest(newest) : undefined)
      if (!isNewest()) return undefined
      if (isFirst() && isLong(lines)) showNewest(lines)
      const messages = await reader.readAll(lines, isNewest)
      if (!isNewest()) return undefined
      if (knownRevisions !== revisions) return fetchAll(isMereLook)
      pause = SHORT_PAUSE
      isWhole = true
      const isNews = keepSame(lastRead, messages) !== lastRead
      lastRead = messages
      if (isNews || !isMereLook) served = keepSame(served, joinMessages(messages, recent))
      const answered = awaited
      entries = entries.filter(({ id }) => !answered.some((entry) => entry.id === id))
      state.patch({ status: 'success', error: undefined })
      for (const entry of answered) {
        const place = locate(entry)
        if (place < 0) continue
        tellTurn(served.slice(place))
        checkSummary(entry)
      }
      follow()
      return undefined
    } catch (error) {
      if (!isNewest()) return undefined
      if (state.get().status !== 'success') await giveUp(error, isNewest)
      else if (awaited.length > 0) {
        timer = setTimeout(load, pause)
        pause = Math.min(pause * 2, LONGEST_PAUSE)
      }
      return error
    }
  }

  /** Of a long conversation the rest follows when these can be seen. */
  function showNewest(lines: readonly JsonObject[]) {
    if (!fillScreen(lines)) return
    served = reader.readNewest(lines)
    state.patch({ status: 'success', error: undefined })
    show()
  }

  /** Nothing new can be shown, except what is left of a chat whose agent was taken down. */
  async function giveUp(error: unknown, isNewest: () => boolean) {
    const remains = await road.findRemains(id, error)
    if (!isNewest()) return
    if (remains && isInFront()) openDelistedChat(remains, { replace: true })
    else if (state.get().status !== 'success') state.patch({ status: 'error', error })
    // remembered messages stay, but may be old
    else if (isInFront()) tellFailure(error, '加载聊天数据失败', showToast)
  }

  async function open(): Promise<void> {
    isLookedUp = false
    const failure = await load()
    if (failure && state.get().status === 'success') await giveUp(failure, () => !isClosed)
    // half a sentence that is still to come may begin with words that were given back
    await Promise.all([outbox.lookAgain((opened) => opened === place), draft.learned])
    isLookedUp = true
    follow()
  }

  /** The answer to something that was sent from here: the user's own message as the service has it, and the replies. */
  function receive(turn: readonly MicroChatMessage[]) {
    const news = turn.filter(({ id }) => !served.some((known) => known.id === id))
    recent = [...recent, ...news]
    served = joinMessages(served, news)
    tellTurn(turn)
    void replies.play(news.filter(({ isMine }) => !isMine))
  }

  /** `request` answers the whole turn. Fails as it does. */
  async function dispatch({ box, key, text = '', message }: Parcel, request: SendEntry): Promise<void> {
    const opening = openings
    const known = box.state.get().find((entry) => entry.place === place && entry.key === key)
    const isNew = !known || former.has(known.id)
    const details = isNew ? { ...message, ...placeNow(served) } : known.details
    const draft = { place, key: known && isNew ? `${key} (${opening})` : key, text, details }
    await box.send(draft, async (entry, { signal }) => {
      progress.set(entry.id, 'sent')
      if (!isRepeated(entry)) places.say(entry.id, addBubbles(served).findLast(({ id }) => id !== entry.id)?.id ?? '')
      const onDelivered = () => {
        progress.set(entry.id, 'delivered')
        show()
      }
      const turn = await request(entry, { signal, onDelivered })
      if (isClosed || opening !== openings) return
      progress.set(entry.id, 'settled')
      if (!turn) return void load()
      const own = turn.filter(({ isMine }) => isMine)
      if (own.length === 0) {
        // by the service's clock: the phone's may be wrong, and put it among what was said before
        const createTime = (turn[0] ?? served.at(-1))?.createTime ?? entry.at
        own.push({ ...bubbleOf(entry, true), sendStatus: undefined, createTime })
      }
      receive([
        ...own.map((one) => ({ ...one, sendStatus: one.sendStatus ?? 'SUCCESS' })),
        ...turn.filter(({ isMine }) => !isMine),
      ])
    })
  }

  /** What its entry doesn't hold, such as a picture, can only be sent again by whoever has it. */
  async function dispatchSurely(parcel: Parcel, request: SendEntry): Promise<void> {
    const user = session.generation()
    let id = ''
    const attempt = () =>
      dispatch(parcel, (entry, exchange) => {
        id = entry.id
        return request(entry, exchange)
      })
    for (;;) {
      try {
        return await attempt()
      } catch (error) {
        const isOver = isRefusal(error) || user !== session.generation()
        const outcome = isOver ? 'failed' : await findOutcome(parcel.box, id)
        if (outcome === 'failed') throw error
        if (outcome === 'arrived') return
      }
    }
  }

  /** Enough may have been said by now for the agent to remember it. */
  const checkSummary = ({ text }: Pick<Parcel, 'text'>) => {
    if (text) void checkConversationSummary(place).catch(() => {})
  }

  async function send(message: Omit<Parcel, 'box'>, request: SendEntry = road.send, manner = dispatch): Promise<void> {
    try {
      await manner({ ...message, box: outbox }, request)
      checkSummary(message)
    } catch (error) {
      if (!isClosed && isRefusal(error)) road.tellRefusal(error, id, isInFront)
    }
  }

  const stops = boxes.map((box) => box.state.watch(follow))
  note()
  // what was on its way when the page was left still is
  if (remembered) show()
  void open()
  return {
    state: state as Watchable<ConversationState>,
    input,
    load,
    /** The user has come to see it, perhaps once more: then nobody else says that it may be old. */
    open,
    /** For whoever looks again and again: without news all stays, also what was taken back only here. */
    look: () => fetchAll(true),
    receive,
    returnText,
    /** Told of each turn that was answered, before it is among the messages; answers the way to stop. */
    onTurn(listener: TurnListener): () => void {
      turnListeners.add(listener)
      return () => turnListeners.delete(listener)
    },
    /** Lines that were learned in another way than by loading. */
    include(messages: readonly MicroChatMessage[]) {
      recent = [...recent, ...messages]
      served = messages.reduce(settleTransfer, joinMessages(served, messages))
      show()
    },
    /** The service has a message in other words now, or none of this id any more: then `change` answers nothing. */
    revise(id: string, change: (message: MicroChatMessage) => MicroChatMessage | undefined) {
      const apply = (messages: readonly MicroChatMessage[]) =>
        messages.flatMap((message) => (message.id === id ? (change(message) ?? []) : message))
      revisions++
      served = apply(served)
      recent = apply(recent)
      show()
    },
    /** The service never had it, or has refused it: it is no longer to be seen. Answers whether there was such a thing. */
    discard(id: string): boolean {
      const entry = entries.find((one) => one.id === id)
      if (entry?.state === 'undelivered') outbox.hide(id)
      else if (entry) forget(id)
      return entry !== undefined
    },
    /** Can be tapped at any time: it does nothing while there is nothing to send. */
    async sendText(facts?: MessageFacts): Promise<void> {
      const text = input.get().trim()
      const { status, isBusy } = state.get()
      if (!text || isBusy || status !== 'success') return
      const message = { messageType: 'TEXT', content: text }
      const sending = send({ key: text, text, message }, async (entry, exchange) =>
        road.send(entry, exchange, await facts?.()),
      )
      input.set('')
      await sending
    },
    async sendSticker(sticker: Sticker): Promise<void> {
      const { id: stickerId } = sticker
      const isAwaited = (entry: OutboxEntry) => isUnderWay(entry) && patienceLeft(entry) > 0
      const isSending = entries.some((entry) => isAwaited(entry) && entry.details.messageType === 'STICKER')
      const message = { messageType: 'STICKER', stickerId, shown: { stickerId, sticker } }
      if (!isSending) await send({ key: `sticker ${stickerId}`, message })
    },
    /** `preview` is shown until the service has the picture; `upload` answers its address there. */
    sendPicture(preview: string, upload: (entry: OutboxEntry) => Promise<string>): Promise<void> {
      const message = { messageType: 'IMAGE', shown: { image: { imageUrl: preview } } }
      let imageUrl: string | undefined
      const request: SendEntry = async (entry, exchange) => {
        // a message whose picture never arrived wasn't sent either
        imageUrl ??= await followDelivery(entry.id, exchange, () => upload(entry))
        return road.send({ ...entry, details: { ...entry.details, imageUrl } }, exchange)
      }
      return send({ key: preview, message }, request, dispatchSurely)
    },
    /** Fails when the service says no, or when nobody can tell what it has made of it. */
    async act({ messageType, key, shown, request }: Deed): Promise<void> {
      const { deeds } = road
      if (!deeds) return
      const user = session.generation()
      const message = { messageType, shown }
      const done = dispatchSurely({ box: deeds, key, message }, (entry, exchange) =>
        // when the answer gets lost, the same id once more brings it
        followRequest(entry.id, exchange, (line) => setSurely(() => request(requestIdOf(entry), line))),
      )
      await done.finally(() => (user === session.generation() ? undefined : untold))
    },
    /** Another conversation with the same agent is open, or this one has been cleared. */
    reopen(): Promise<void> {
      openings++
      for (const { id } of entries) former.add(id)
      replies.stop()
      served = []
      isWhole = false
      state.set({ ...EMPTY })
      return open()
    },
    /** Answers what is to be remembered. */
    close(): Remembered | undefined {
      isClosed = true
      clearTimeout(timer)
      clearTimeout(patience)
      replies.stop()
      for (const stop of stops) stop()
      draft.close()
      return isWhole ? { served, reader } : undefined
    },
  }
}

export type Conversation = ReturnType<typeof createConversation>

const MOST_REMEMBERED = 5

/** The conversations that were closed last, by place. What is cleared or switched meanwhile must not be seen again. */
const memory = perUser(() => {
  const kept = new Map<string, Remembered & { readonly stop: () => void }>()
  const take = (place: string): Remembered | undefined => {
    const found = kept.get(place)
    found?.stop()
    kept.delete(place)
    return found
  }
  return {
    take,
    keep(place: string, remembered: Remembered) {
      take(place)
      kept.set(place, { ...remembered, stop: watchConversationChanges(place, () => take(place)) })
      const [oldest] = kept.keys()
      if (kept.size > MOST_REMEMBERED && oldest !== undefined) take(oldest)
    },
  }
})

const opened = new Map<string, { readonly conversation: Conversation; readonly pages: Set<Page> }>()

/** A chat can lie open twice, one page over the other: both show the same conversation and have one input. */
export function openConversation(page: Page, road: Road, id: string, partnerOf: () => ChatPartner): Conversation {
  const place = placeOf(road, id)
  const open = () => {
    const pages = new Set<Page>()
    const isInFront = () => [...pages].some((one) => one.isCurrent())
    const remembered = memory.take(place)
    const shared = { conversation: createConversation({ road, id, partnerOf, isInFront, remembered }), pages }
    opened.set(place, shared)
    return shared
  }
  const known = opened.get(place)
  const { conversation, pages } = known ?? open()
  // the banner of a message that the chat below doesn't show yet leads here
  if (known) void conversation.open()
  pages.add(page)
  followConversationChanges(place, page, () => void conversation.reopen())
  page.onClose(() => {
    pages.delete(page)
    if (pages.size > 0) return
    opened.delete(place)
    const remembered = conversation.close()
    if (remembered) memory.keep(place, remembered)
  })
  return conversation
}
