import { onAppLifecycle } from '@/core/appLife'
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
  /**
   * Oldest first, with unsent ones where they were written. The list is only replaced if something in it has changed.
   */
  readonly messages: Messages
  /** `strangers`: only friends can write to each other. */
  readonly status: 'loading' | 'success' | 'error' | 'strangers'
  readonly error?: unknown
  readonly isTyping: boolean
  /** True until the last reply is shown. The user can type meanwhile. */
  readonly isBusy: boolean
}

const EMPTY: ConversationState = { messages: [], status: 'loading', isTyping: false, isBusy: false }

interface ConversationOptions {
  readonly road: Road
  readonly id: string
  /** If the conversation was open before, this contains its messages. */
  readonly log: MessageLog
  readonly partnerOf: () => ChatPartner
  readonly isInFront: () => boolean
}

/** The pause between two tries to load an answer that arrived elsewhere. */
const [SHORT_PAUSE, LONGEST_PAUSE] = [3000, 30_000]

/**
 * A conversation of the messenger, with one agent or a group. The visible messages are put together from
 *
 *   log         the messages that the service has
 *   deliveries  what was sent from here, until the log contains the answer
 *   replies     messages of the log that aren't visible yet, because replies appear one by one
 *
 * After each change of one of them, `follow` updates the state and does what has become necessary.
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
  /** The last turn that was answered. */
  const turn = stateHolder<Messages>([])
  /** The service was asked about all entries without a clear answer, and the stored draft is in the input. */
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
      // if it was sent from this page, the refusal was already reported
      if (endRepeats(taken) || !progress || !reason)
        tellUnheardRefusal({ text, reason: reason || describeSilence(taken) }, '上一条没有发送成功')
    }
    // in another conversation the same text is a new message
    if (isFormer) deliveries.forget(id)
  }

  /** Removes a text from the input because it has arrived after all. If it is sent again, it is a new message. */
  function takeOut({ entry }: Delivery) {
    input.set((typed) => withoutLines(typed, entry.text))
    deliveries.forget(entry.id)
  }

  /** Returns the error if it fails. The visible messages stay then. */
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

  /**
   * If the agent was taken down, opens what is left of the chat; if the two aren't friends, offers to change that.
   * Returns false if the error has another reason.
   */
  async function giveWay(error: unknown, isWanted: () => boolean): Promise<boolean> {
    const reason = await road.findReason(id, error)
    if (!isWanted()) return true
    const hasRemains = typeof reason === 'object' && isInFront()
    if (hasRemains) openDelistedChat(reason, { replace: true })
    else if (reason === 'strangers') part()
    return hasRemains || reason === 'strangers'
  }

  /** Any request can show that the agent is gone or no longer a friend. */
  async function lookAround(error: unknown) {
    if (!isClosed && isGone(error)) await giveWay(error, () => !isClosed)
  }

  /** Shows why the messages couldn't be loaded. */
  async function giveUp(error: unknown, isWanted: () => boolean) {
    if (await giveWay(error, isWanted)) return
    if (log.get().extent === 'none') state.patch({ status: 'error', error })
    // remembered messages stay, but may be old
    else if (isInFront()) tellFailure(error, '加载聊天数据失败', showToast)
  }

  /** For a friendship that has ended, perhaps on another device. Its messages no longer exist. */
  function part() {
    log.clear()
    state.set({ ...EMPTY, status: 'strangers' })
  }

  async function open(): Promise<void> {
    isLookedUp = false
    const failure = await load()
    if (failure && log.get().extent !== 'none') await giveUp(failure, () => !isClosed)
    // the stored draft may begin with text that was given back
    await Promise.all([outbox.lookAgain((opened) => opened === conversationKey), draft.learned])
    isLookedUp = true
    follow()
  }

  /** Adds the answer to something that was sent from here. */
  function receive(messages: Messages | undefined) {
    if (isClosed) return
    // the answer doesn't contain the new messages
    if (!messages) return void load()
    const known = log.get().messages
    log.learn((all) => joinMessages(all, messages))
    turn.set(messages)
    void replies.play(messages.filter(({ id, isMine }) => !isMine && !known.some((one) => one.id === id)))
  }

  deliveries.readOutbox()
  // show the messages from the last visit at once, with those that are still being sent
  if (log.get().extent === 'all') show()
  void open()
  // the user may have written on another device meanwhile
  const stopFollowing = onAppLifecycle((life) => {
    if (life === 'resumed') void load(true)
  })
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
    /** For an opened page. If loading fails, the user is told that the messages may be out of date. */
    open,
    /** For regular checks. What was only changed on this device stays. */
    look: () => load(true),
    /** Calls the listener with each answered turn, before it is visible. Returns a function that stops this. */
    onTurn: turn.watch,
    /** Adds messages that came in another way. */
    include(messages: Messages) {
      log.learn((all) => messages.reduce(settleTransfer, joinMessages(all, messages)))
      show()
    },
    /**
     * Call this after a message was changed at the service, or to change it only on this device. If it was deleted,
     * `change` returns undefined.
     */
    revise(id: string, change: (message: MicroChatMessage) => MicroChatMessage | undefined, isOnlyHere?: boolean) {
      log.learn((all) => all.flatMap((message) => (message.id === id ? (change(message) ?? []) : message)), isOnlyHere)
      show()
    },
    discard: deliveries.discard,
    /** Call this after the conversation was cleared or replaced by another one. */
    reopen(): Promise<void> {
      deliveries.leave()
      replies.stop()
      log.clear()
      state.set(EMPTY)
      return open()
    },
    close(): MessageLog {
      isClosed = true
      stopFollowing()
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
