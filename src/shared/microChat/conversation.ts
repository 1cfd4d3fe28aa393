import { stateHolder, type Watchable } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import type { Page } from '@/core/router'
import { checkConversationSummary } from '@/shared/archives'
import { awaitConversationChanges, followConversationChanges } from '@/shared/conversationChanges'
import { isRefusal, type OutboxEntry, tellUnheardRefusal } from '@/shared/outbox'
import type { MicroChatMessage } from './records/message'
import { keepKnown, sortMessages } from './records/messageList'
import { createReplyPlay } from './replyPlay'
import { bubbleOf, findSent, isUnderWay, placeNow, placeOf, type Road } from './roads'
import { createServerDraft } from './serverDraft'

export interface ConversationState {
  /** Oldest first; what is on its way stands at the end. */
  readonly messages: readonly MicroChatMessage[]
  readonly status: 'loading' | 'success' | 'error'
  readonly error?: unknown
  readonly isTyping: boolean
  /** Until the last reply is shown. The user may type meanwhile. */
  readonly isBusy: boolean
}

const RETRY_MS = 3000

function joinMessages(messages: readonly MicroChatMessage[], more: readonly MicroChatMessage[]) {
  const news = more.filter(({ id }) => !messages.some((known) => known.id === id))
  return news.length === 0 ? messages : sortMessages([...messages, ...news])
}

function createConversation(road: Road, id: string, nameOf: () => string) {
  const { outbox } = road
  const place = placeOf(road, id)
  const state = stateHolder<ConversationState>({ messages: [], status: 'loading', isTyping: false, isBusy: false })
  const input = stateHolder('')
  const draft = createServerDraft({ draftType: road.draftType, targetId: id }, input, nameOf)
  const replies = createReplyPlay(road.longestPause, nameOf, show)
  /** What the service has. */
  let served: readonly MicroChatMessage[] = []
  /** Came as answers since the newest load began, which may not have them. */
  let recent: readonly MicroChatMessage[] = []
  let entries: readonly OutboxEntry[] = []
  /** How far what was sent from here has come. Nothing has to be fetched for what is settled. */
  const progress = new Map<string, 'sent' | 'delivered' | 'settled'>()
  /** Sent in a conversation that has since been cleared, or given way to another one. */
  const former = new Set<string>()
  /** Those whose answer the running load will bring. */
  let awaited: ReadonlySet<string> = new Set()
  /** Before that, what seems undelivered may have been answered long ago. */
  let isLookedUp = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let loads = 0
  let openings = 0
  let isClosed = false

  const isDelivered = ({ id }: OutboxEntry) => progress.get(id) === 'delivered'

  function show() {
    if (isClosed) return
    const open = entries.filter(({ id }) => !former.has(id))
    const unseen = open.filter((entry) => findSent(served, entry) < 0)
    state.patch({
      messages: [...replies.uncovered(served), ...unseen.map((entry) => bubbleOf(entry, isDelivered(entry)))],
      isBusy: open.some(isUnderWay) || replies.isPlaying(),
      isTyping: open.some((entry) => isUnderWay(entry) && isDelivered(entry)) || replies.isTyping(),
    })
  }

  const here = () => outbox.state.get().filter((entry) => entry.place === place)
  /** What has been answered without this page: it stays in sight until a load brings what came of it. */
  const findAnswered = () => {
    const all = here()
    return entries.filter(({ id, state }) => {
      const isOpen = state !== 'returned' && state !== 'refused' && progress.get(id) !== 'settled'
      return isOpen && !all.some((entry) => entry.id === id)
    })
  }
  const note = () => {
    entries = [...findAnswered(), ...here()]
  }

  const forget = (id: string) => {
    progress.set(id, 'settled')
    void outbox.settle(id)
  }

  /** The words go back in front of what was typed since. */
  function takeBack({ id }: OutboxEntry) {
    const taken = outbox.take(id)
    if (taken?.text) {
      input.set((typed) => (typed.trim() ? `${taken.text}\n${typed}` : taken.text))
      void draft.save()
      const { text, reason } = taken
      // Whoever has sent it from here hears of a refusal at once.
      if (!progress.has(id) || !reason)
        tellUnheardRefusal({ text, reason: reason || '没有收到回应' }, '上一条没有发送成功')
    }
    // In another conversation the same words are a new message.
    if (former.has(id)) forget(id)
  }

  function follow() {
    if (isClosed) return
    note()
    if (state.get().status !== 'success') return
    show()
    for (const entry of here()) {
      const isSent = findSent(served, entry) >= 0
      if (isSent && entry.state === 'returned') {
        // It had arrived after all, and is not to be said twice. The same words once more are a new message.
        if (input.get().trim() === entry.text) input.set('')
        forget(entry.id)
      }
      const isBack = entry.state === 'refused' || (entry.state === 'undelivered' && isLookedUp)
      const isWaiting = isBack && entry.text && !isSent
      if (isWaiting || (former.has(entry.id) && !isUnderWay(entry))) takeBack(entry)
    }
    if (findAnswered().some(({ id }) => !awaited.has(id))) void load()
  }

  /** Of several loads the newest counts. What is shown stays when it fails. */
  async function load(): Promise<void> {
    const mine = ++loads
    const isNewest = () => !isClosed && mine === loads
    clearTimeout(timer)
    recent = []
    note()
    awaited = new Set(findAnswered().map(({ id }) => id))
    try {
      await outbox.ready()
      await awaitConversationChanges(place)
      note()
      const messages = await road.load(id)
      if (!isNewest()) return
      served = keepKnown(served, joinMessages(messages, recent))
      entries = entries.filter(({ id }) => !awaited.has(id))
      state.patch({ status: 'success', error: undefined })
      follow()
    } catch (error) {
      if (!isNewest()) return
      if (state.get().status !== 'success') state.patch({ status: 'error', error })
      else if (awaited.size > 0) timer = setTimeout(load, RETRY_MS)
    }
  }

  async function open(): Promise<void> {
    isLookedUp = false
    await load()
    await outbox.lookAgain((opened) => opened === place)
    isLookedUp = true
    follow()
  }

  async function send(message: JsonObject, text: string, key: string): Promise<void> {
    const opening = openings
    const known = entries.find((entry) => entry.key === key)
    const isNew = !known || former.has(known.id)
    const details = isNew ? { ...message, ...placeNow(served) } : known.details
    try {
      await outbox.send(
        { place, key: known && isNew ? `${key} (${opening})` : key, text, details },
        async (entry, { signal }) => {
          progress.set(entry.id, 'sent')
          const onDelivered = () => {
            progress.set(entry.id, 'delivered')
            show()
          }
          const turn = await road.send(entry, { signal, onDelivered })
          if (isClosed || opening !== openings) return
          progress.set(entry.id, 'settled')
          const own = turn.find(({ isMine }) => isMine) ?? { ...bubbleOf(entry, true), sendStatus: undefined }
          const news = turn.filter(({ isMine, id }) => !isMine && !served.some((known) => known.id === id))
          recent = [...recent, { ...own, sendStatus: own.sendStatus ?? 'SUCCESS' }, ...news]
          served = joinMessages(served, recent)
          void replies.play(news)
        },
      )
      void checkConversationSummary(place).catch(() => {})
    } catch (error) {
      if (!isClosed && isRefusal(error)) road.tellRefusal(error, id)
    }
  }

  const stop = outbox.state.watch(follow)
  void open()
  return {
    state: state as Watchable<ConversationState>,
    input,
    load,
    async sendText(): Promise<void> {
      const text = input.get().trim()
      const { status, isBusy } = state.get()
      if (!text || isBusy || status !== 'success') return
      const sending = send({ messageType: 'TEXT', content: text }, text, text)
      input.set('')
      await sending
    },
    async sendSticker(stickerId: string): Promise<void> {
      const isSending = entries.some((entry) => isUnderWay(entry) && entry.details.messageType === 'STICKER')
      if (!isSending) await send({ messageType: 'STICKER', stickerId }, '', `sticker ${stickerId}`)
    },
    /** Once it has been uploaded. */
    sendPicture: (imageUrl: string) => send({ messageType: 'IMAGE', imageUrl }, '', imageUrl),
    /** Another conversation with the same agent is open, or this one has been cleared. */
    reopen(): Promise<void> {
      openings++
      for (const { id } of entries) former.add(id)
      replies.stop()
      served = []
      state.patch({ status: 'loading', messages: [] })
      return open()
    },
    close() {
      isClosed = true
      clearTimeout(timer)
      replies.stop()
      stop()
      draft.close()
    },
  }
}

export type Conversation = ReturnType<typeof createConversation>

const opened = new Map<string, { readonly conversation: Conversation; pages: number }>()

/** A chat can lie open twice, one page over the other: both show the same conversation and have one input. */
export function openConversation(
  page: Page,
  road: Road,
  id: string,
  /** What the other side is called by now. */
  nameOf: () => string,
): Conversation {
  const place = placeOf(road, id)
  const shared = opened.get(place) ?? { conversation: createConversation(road, id, nameOf), pages: 0 }
  opened.set(place, shared)
  shared.pages++
  followConversationChanges(place, page, () => void shared.conversation.reopen())
  page.onClose(() => {
    if (--shared.pages > 0) return
    opened.delete(place)
    shared.conversation.close()
  })
  return shared.conversation
}
