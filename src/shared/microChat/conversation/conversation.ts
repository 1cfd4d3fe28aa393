import { stateHolder, type Watchable } from '@/core/holders'
import { isGone } from '@/core/refusals'
import { haptic } from '@/platform/phone'
import { openDelistedChat } from '@/shared/delistedChats'
import { patienceLeft, tellUnheardRefusal } from '@/shared/outbox'
import { withoutLines, withReturned } from '@/shared/talk/returnedWords'
import { type Delivery, describeSilence, findDue, giveBack } from '@/shared/talk/unsentWords'
import { showToast, tellFailure } from '@/ui/feedback'
import type { MicroChatMessage } from '../records/message'
import { joinMessages, settleTransfer } from '../records/messageList'
import { awaitsNetwork, endRepeats, isRepeated, networkWaitLeft } from '../repeats'
import { conversationKeyOf, type Road } from '../roads'
import { findOwnMessage } from '../sentMessages'
import { createDeliveries } from './deliveries'
import type { MessageLog } from './messageLog'
import { createReplyPlay } from './replyPlay'
import { createSender } from './sender'
import { type ChatPartner, createServerDraft } from './serverDraft'

type Messages = readonly MicroChatMessage[]

export interface ConversationState {
  /** Oldest first; what is on its way stands at the end. The same list as long as nothing in it has changed. */
  readonly messages: Messages
  /** `strangers`: only friends can write to each other. */
  readonly status: 'loading' | 'success' | 'error' | 'strangers'
  readonly error?: unknown
  readonly isTyping: boolean
  /** Until the last reply is shown. The user may type meanwhile. */
  readonly isBusy: boolean
}

const EMPTY: ConversationState = { messages: [], status: 'loading', isTyping: false, isBusy: false }

interface ConversationOptions {
  readonly road: Road
  readonly id: string
  /** Of a conversation that was closed it holds all that was shown. */
  readonly log: MessageLog
  readonly partnerOf: () => ChatPartner
  readonly isInFront: () => boolean
}

/** Between two tries to fetch what was answered elsewhere. */
const [SHORT_PAUSE, LONGEST_PAUSE] = [3000, 30_000]

/**
 * A conversation of the messenger, with one agent or a group. What is shown is woven from
 *
 *   log         what the service has: loaded, come as an answer, changed
 *   deliveries  what was sent from here, until the log has what came of it
 *   replies     what the log has, but nobody sees yet: an agent's messages appear one by one
 *
 * Whatever happens changes one of them; then `follow` shows how things stand, and does what is due.
 */
export function createConversation({ road, id, log, partnerOf, isInFront }: ConversationOptions) {
  const { outbox } = road
  const conversationKey = conversationKeyOf(road, id)
  const state = stateHolder(EMPTY)
  const input = stateHolder('')
  const draft = createServerDraft({ draftType: road.draftType, targetId: id }, input, partnerOf)
  const deliveries = createDeliveries({
    road,
    conversationKey,
    log,
    changed: follow,
    answered: receive,
    failed: lookAround,
  })
  const replies = createReplyPlay({
    longestPause: road.longestPause,
    nameOfAgent: () => partnerOf().name,
    changed: show,
    shown(reply) {
      if (isInFront()) haptic('light')
      log.learn((messages) => settleTransfer(messages, reply))
    },
  })
  /** The last one that was answered. */
  const turn = stateHolder<Messages>([])
  /** The service was asked about everything that was left open here, and the stored draft stands in the input. */
  let isLookedUp = false
  let isClosed = false
  let pause = SHORT_PAUSE
  let nextLoad: ReturnType<typeof setTimeout> | undefined
  let patience: ReturnType<typeof setTimeout> | undefined

  function follow() {
    if (isClosed) return
    const kept = deliveries.readOutbox()
    const { messages, extent } = log.get()
    if (extent !== 'none') show()
    if (extent !== 'all') return
    for (const delivery of kept) {
      const { entry } = delivery
      const isThere = findOwnMessage(messages, entry) >= 0
      const due = findDue(delivery, { isThere, isLookedUp, isWaiting: awaitsNetwork(entry) })
      if (due === 'give back') returnWords(delivery)
      if (due === 'take out') takeOut(delivery)
    }
    if (deliveries.has('unread')) void load()
    if (isLookedUp) deliveries.repeatLost()
  }

  function show() {
    if (isClosed) return
    const { messages, extent } = log.get()
    const underWay = deliveries.findUnderWay()
    const waiting = underWay.filter((entry) => patienceLeft(entry) > 0)
    clearTimeout(patience)
    const waits = [...waiting.map(patienceLeft), ...deliveries.findOpen().map(networkWaitLeft)].filter(Boolean)
    if (waits.length > 0) patience = setTimeout(losePatience, Math.min(...waits))
    const isAwaited = waiting.some((entry) => entry.details.messageType !== 'STICKER' && !isRepeated(entry))
    state.patch({
      ...(extent !== 'none' && { status: 'success', error: undefined }),
      messages: deliveries.addBubbles(replies.uncovered(messages)),
      isBusy: isAwaited || replies.isPlaying(),
      isTyping: underWay.some(deliveries.isDelivered) || replies.isTyping(),
    })
  }

  function losePatience() {
    const wasBusy = state.get().isBusy
    follow()
    if (wasBusy && !state.get().isBusy && isInFront())
      showToast('回复有点慢，可以先继续聊，收到后会自动显示', { long: true })
  }

  function returnWords({ entry: { id }, progress, isFormer }: Delivery) {
    const taken = giveBack(outbox, input, id, deliveries.readOutbox())
    if (taken?.text) {
      void draft.save()
      const { text, reason } = taken
      // Whoever has sent it from here hears of a refusal at once.
      if (endRepeats(taken) || !progress || !reason)
        tellUnheardRefusal({ text, reason: reason || describeSilence(taken) }, '上一条没有发送成功')
    }
    // In another conversation the same words are a new message.
    if (isFormer) deliveries.forget(id)
  }

  /** It had arrived after all, and is not to be said twice. The same words once more are a new message. */
  function takeOut({ entry }: Delivery) {
    input.set((typed) => withoutLines(typed, entry.text))
    deliveries.forget(entry.id)
  }

  /** What is shown stays when it fails; then this answers why. */
  async function load(isMereLook = false): Promise<unknown> {
    clearTimeout(nextLoad)
    if (log.get().extent === 'none') state.patch({ status: 'loading', error: undefined })
    try {
      const turns = await deliveries.read(() => log.load(isMereLook, show))
      if (!turns) return undefined
      pause = SHORT_PAUSE
      for (const one of turns) turn.set(one)
      follow()
      return undefined
    } catch (error) {
      if (log.get().extent === 'none') await giveUp(error, log.watchLoads())
      else if (isGone(error)) await lookAround(error)
      else if (deliveries.has('loading')) {
        nextLoad = setTimeout(load, pause)
        pause = Math.min(pause * 2, LONGEST_PAUSE)
      }
      return error
    }
  }

  /** What is left of a chat whose agent was taken down takes its place, or the way to become friends. */
  async function giveWay(error: unknown, isWanted: () => boolean): Promise<boolean> {
    const reason = await road.findReason(id, error)
    if (!isWanted()) return true
    const hasRemains = typeof reason === 'object' && isInFront()
    if (hasRemains) openDelistedChat(reason, { replace: true })
    else if (reason === 'strangers') part()
    return hasRemains || reason === 'strangers'
  }

  /** Whatever was sent, or only a look at the messages, can tell that nobody is there any more. */
  async function lookAround(error: unknown) {
    if (!isClosed && isGone(error)) await giveWay(error, () => !isClosed)
  }

  /** Nothing new can be shown. */
  async function giveUp(error: unknown, isWanted: () => boolean) {
    if (await giveWay(error, isWanted)) return
    if (log.get().extent === 'none') state.patch({ status: 'error', error })
    // remembered messages stay, but may be old
    else if (isInFront()) tellFailure(error, '加载聊天数据失败', showToast)
  }

  /** The friendship has ended, perhaps on another phone, and its messages with it. */
  function part() {
    log.clear()
    state.set({ ...EMPTY, status: 'strangers' })
  }

  async function open(): Promise<void> {
    isLookedUp = false
    const failure = await load()
    if (failure && log.get().extent !== 'none') await giveUp(failure, () => !isClosed)
    // half a sentence that is still to come may begin with words that were given back
    await Promise.all([outbox.lookAgain((opened) => opened === conversationKey), draft.learned])
    isLookedUp = true
    follow()
  }

  /** The answer to something that was sent from here. */
  function receive(messages: Messages | undefined) {
    if (isClosed) return
    // only a load can tell what is new
    if (!messages) return void load()
    const known = log.get().messages
    log.learn((all) => joinMessages(all, messages))
    turn.set(messages)
    void replies.play(messages.filter(({ id, isMine }) => !isMine && !known.some((one) => one.id === id)))
  }

  deliveries.readOutbox()
  // what was on its way when the page was left still is
  if (log.get().extent === 'all') show()
  void open()
  return {
    state: state as Watchable<ConversationState>,
    input,
    returnText: (text: string) => input.set((typed) => withReturned(typed, text)),
    ...createSender({
      road,
      input,
      deliveries,
      isFree: () => state.get().status === 'success' && !state.get().isBusy,
      tellFailure: (error) => isClosed || road.tellRefusal(error, { agentId: id, partnerOf, isInFront }),
    }),
    load: () => load(),
    /** The user has come to see it, perhaps once more: then nobody else says that it may be old. */
    open,
    /** For whoever looks again and again: without news all stays, also what was taken back only here. */
    look: () => load(true),
    /** Told of each turn that was answered, before it is among the messages; answers the way to stop. */
    onTurn: turn.watch,
    /** Lines that were learned in another way than by loading. */
    include(messages: Messages) {
      log.learn((all) => messages.reduce(settleTransfer, joinMessages(all, messages)))
      show()
    },
    /** The service has a message in other words now, or none of this id any more: then `change` answers nothing. */
    revise(id: string, change: (message: MicroChatMessage) => MicroChatMessage | undefined) {
      log.learn((all) => all.flatMap((message) => (message.id === id ? (change(message) ?? []) : message)))
      show()
    },
    discard: deliveries.discard,
    /** Another conversation with the same agent is open, or this one has been cleared. */
    reopen(): Promise<void> {
      deliveries.leave()
      replies.stop()
      log.clear()
      state.set(EMPTY)
      return open()
    },
    close(): MessageLog {
      isClosed = true
      log.stop()
      clearTimeout(nextLoad)
      clearTimeout(patience)
      replies.stop()
      deliveries.close()
      draft.close()
      return log
    },
  }
}

export type Conversation = ReturnType<typeof createConversation>
