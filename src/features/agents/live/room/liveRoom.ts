import { encodePathSegment } from '@/core/api'
import { onAppLifecycle, poller } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import { createReconnectingSocket, type SocketStatus } from '@/core/reconnectingSocket'
import type { Page } from '@/core/router'
import { openServiceSocket } from '@/core/serviceSocket'
import { session } from '@/core/session'
import { throttle } from '@/core/throttle'
import { showToast } from '@/ui/feedback'
import { fetchGivers, fetchRoomCard, urgeStreamer } from '../api'
import type { LiveMessage } from '../records/messages'
import { type LiveRoomInfo, NO_ROOM } from '../records/room'
import type { Giver } from '../records/viewer'
import { createBagPool } from './bagPool'
import { createCaptions } from './captions'
import { createChatLog } from './chatLog'
import { createCommenting } from './commenting'
import { handleLiveEvent } from './events'
import { createFlights } from './flights'
import { createGiftShow } from './giftShow'
import { createGiving } from './giving'
import { createLikes } from './likes'
import { createLuckyBag } from './luckyBag'
import { pageTimers } from './pageTimers'
import { type AskIdentity, createVisit } from './visit'

const RECONNECT_WAITS = [2000, 4000, 6000, 8000, 10_000, 12_000]
const PING_MS = 25_000
const JOIN_MS = 2600
const [MOST_COMMENTS, MOST_HEARTS] = [16, 24]

/** A rising heart. `offset` moves it sideways, as a share of the stage's width; `hue` is its color, from 0 to 1. */
export interface Heart {
  readonly offset: number
  readonly hue: number
}

interface LiveRoomState {
  readonly room: LiveRoomInfo
  readonly myUserId: string
  readonly isAuthor: boolean
  readonly isAnonymous: boolean
  /** True until there is something to show. */
  readonly isEntering: boolean
  /** The user couldn't enter. */
  readonly hasFailed: boolean
  readonly isSwitching: boolean
  readonly onlineCount: number
  /** The streamer is taking a break. */
  readonly isResting: boolean
  /** The first three givers. */
  readonly topGivers: readonly Giver[]
}

type RoomPage = Pick<Page, 'alive' | 'onClose' | 'isCurrent' | 'close'>

/** A visit to a live room, from the choice of an identity until the page is closed. */
export function createLiveRoom(page: RoomPage, roomId: string, askIdentity: AskIdentity) {
  const state = stateHolder<LiveRoomState>({
    room: NO_ROOM,
    myUserId: '',
    isAuthor: false,
    isAnonymous: false,
    isEntering: true,
    hasFailed: false,
    isSwitching: false,
    onlineCount: 0,
    isResting: false,
    topGivers: [],
  })
  const enteredAt = Date.now()
  const { after } = pageTimers(page)
  const log = createChatLog()
  const captions = createCaptions(page)
  const comments = createFlights<LiveMessage>(page, MOST_COMMENTS)
  const hearts = createFlights<Heart>(page, MOST_HEARTS)
  const joining = stateHolder<{ id: number; name: string } | undefined>(undefined)
  const likes = createLikes(page, roomId)
  const giftShow = createGiftShow(page)

  const isMe = (userId: string) => userId !== '' && userId === state.get().myUserId
  const isMine = ({ id, sender }: LiveMessage) => log.state.get().sentIds.has(id) || isMe(sender?.userId ?? '')
  const setGifts = (acceptGifts: boolean) => state.set((now) => ({ ...now, room: { ...now.room, acceptGifts } }))
  const giving = createGiving(page, roomId, () => setGifts(false))
  const pool = createBagPool(page, roomId, {
    log,
    allowsBags: () => state.get().room.allowsLuckyBags,
    newestBag: () => bag.newest(),
  })
  const bag = createLuckyBag(page, roomId, {
    log,
    isMe,
    onChange: () => state.get().isAuthor && pool.refresh(),
    onMissing: () => state.get().isAuthor && void pool.explainMissing(),
  })

  async function loadTopGivers() {
    const topGivers = await fetchGivers(roomId, 3).catch(() => undefined)
    if (topGivers) state.patch({ topGivers })
  }

  /** Limits the requests, because many gifts can arrive at once. */
  const noteGift = throttle(() => page.alive && loadTopGivers())

  function showComment(message: LiveMessage) {
    if (log.add(message)) comments.launch(message)
  }

  const socket = createReconnectingSocket({
    open: (listener) => openServiceSocket(`/ws/live/${encodePathSegment(roomId)}`, listener),
    waits: RECONNECT_WAITS,
    ping: { every: PING_MS },
    onText: (text) => handleLiveEvent(text, events),
  })
  const commenting = createCommenting(page, roomId, {
    log,
    line: socket.status,
    // an anonymous comment doesn't say who has sent it
    isOwn: (message) => isMe(message.sender?.userId ?? '') || (state.get().isAnonymous && !message.sender?.userId),
    show: showComment,
  })

  const events: Parameters<typeof handleLiveEvent>[1] = {
    online: (onlineCount) => state.patch({ onlineCount }),
    comment: showComment,
    reply(reply) {
      if (state.get().isResting) state.patch({ isResting: false })
      log.skip(reply.id)
      captions.add(reply)
      bag.listenFor(reply.content)
    },
    rest: () => state.patch({ isResting: true }),
    gift(gift) {
      if (isMe(gift.sender.userId)) void giving.noteArrival(gift)
      giftShow.add(gift)
      noteGift()
    },
    likes: likes.tellTotal,
    join({ userId, name, isAnonymous }) {
      // the user has entered under their name elsewhere, such as in another tab, which ends the anonymity here, too
      if (isMe(userId)) return isAnonymous ? undefined : state.patch({ isAnonymous: false })
      joining.set((before) => ({ id: (before?.id ?? 0) + 1, name }))
      after('join', JOIN_MS, () => joining.set(undefined))
    },
    bagOpen: bag.show,
    bagJoined: bag.noteJoins,
    bagDrawn: bag.applyDraw,
  }

  const visit = createVisit(page, roomId, askIdentity, {
    isMe,
    showCard: (room) => state.patch({ room }),
    show({ room, onlineCount, likeTotal, messages, bag: active }, isAnonymous) {
      const isAuthor = isMe(room.authorId)
      state.patch({ room, onlineCount, isAnonymous, isAuthor, isEntering: false, hasFailed: false })
      likes.tellTotal(likeTotal)
      for (const message of messages) log.add(message)
      if (active && active.id !== bag.shown.get()?.id) bag.show(active, false)
      if (isAuthor) pool.refresh()
      void loadTopGivers()
    },
    showFailure: (isUnclear) =>
      state.set((now) => ({
        ...now,
        isEntering: false,
        // if only a change of identity has failed, the user is still in the room
        hasFailed: now.isEntering || now.hasFailed,
        // if the outcome is unclear, others may know the user, so don't show the visit as anonymous
        isAnonymous: now.isAnonymous && !isUnclear,
      })),
  })

  async function start() {
    state.patch({ myUserId: (await session.readUserId()) ?? '' })
    const isWanted = await visit.chooseFirst()
    if (!page.alive) return
    if (!isWanted) return page.close()
    await visit.enter()
    if (page.alive) void socket.connect()
  }

  let hadLine = false
  function noteLine(status: SocketStatus) {
    if (status !== 'connected') return
    // a bag may have been opened while the room was disconnected
    if (hadLine) void bag.checkIfNone()
    hadLine = true
  }
  page.onClose(socket.status.watch(noteLine))
  page.onClose(socket.close)
  page.onClose(onAppLifecycle((life) => life === 'resumed' && !state.get().isEntering && void bag.checkIfNone()))
  poller(page, { every: 1000, tick: () => bag.checkMissedDraw().catch(console.debug) }).start()
  void start()

  return {
    roomId,
    enteredAt,
    state: state as Watchable<LiveRoomState>,
    /** The state of the connection to the room. */
    line: socket.status,
    log: log.state,
    isMine,
    isMe,
    captions: captions.shown,
    comments,
    hearts,
    joining: joining as Watchable<{ id: number; name: string } | undefined>,
    likes: likes.state,
    giftShow,
    giving,
    bag,
    pool,
    commenting,
    loadTopGivers,

    like() {
      likes.add()
      hearts.launch({ offset: (Math.random() - 0.5) * 0.5, hue: Math.random() })
    },

    /** Call this after entering has failed. */
    enterAgain() {
      state.patch({ isEntering: true })
      void visit.enter()
    },

    async switchIdentity() {
      const { isAuthor, isSwitching, isEntering, isAnonymous } = state.get()
      if (isAuthor || isSwitching || isEntering) return
      const identity = await visit.chooseAnother(isAnonymous ? 'anonymous' : 'public')
      if (!identity || !page.alive) return
      state.patch({ isSwitching: true })
      const isIn = await visit.enter()
      state.patch({ isSwitching: false })
      if (!isIn) return
      if (state.get().isAnonymous) showToast('已切换为匿名，大家看到的是「匿名观众」')
      else if (identity === 'public') showToast('已切换为公开身份')
    },

    /** Call this after the author has changed the room's card. */
    async readAgain() {
      const info = await fetchRoomCard(roomId).catch(() => undefined)
      if (info) state.patch({ room: info })
    },

    /** For the author. A failure isn't reported. */
    urge: () => void urgeStreamer(roomId).catch(console.debug),
  }
}

export type LiveRoom = ReturnType<typeof createLiveRoom>
