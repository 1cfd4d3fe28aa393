import { encodePathSegment } from '@/core/api'
import { onAppLifecycle, poller } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import { createReconnectingSocket } from '@/core/reconnectingSocket'
import type { Page } from '@/core/router'
import { openServiceSocket } from '@/core/serviceSocket'
import { session } from '@/core/session'
import { showToast, tellFailure } from '@/ui/feedback'
import { enterRoom, fetchGivers, fetchRoomCard, leaveRoom, urgeStreamer } from '../api'
import type { LiveMessage } from '../records/messages'
import { type LiveEntry, type LiveRoomInfo, NO_ROOM } from '../records/room'
import type { Giver } from '../records/viewer'
import { createBagPool } from './bagPool'
import { createCaptions } from './captions'
import { createChatLog } from './chatLog'
import { createCommenting } from './commenting'
import { handleLiveEvent } from './events'
import { createFlights } from './flights'
import { createGiftShow } from './giftShow'
import { createGiving } from './giving'
import { type IdentityChoice, keepIdentity, type LiveIdentity, loadIdentity } from './identity'
import { createLikes } from './likes'
import { createLuckyBag } from './luckyBag'
import { pageTimers } from './pageTimers'

const RECONNECT_WAITS = [2000, 4000, 6000, 8000, 10_000, 12_000]
const PING_MS = 25_000
const JOIN_MS = 2600
const [MOST_COMMENTS, MOST_HEARTS] = [16, 24]

/** One that rises: how far beside the others as a share of the stage, and how warm its color, 0 to 1. */
export interface Heart {
  readonly offset: number
  readonly hue: number
}

interface LiveRoomState {
  readonly room: LiveRoomInfo
  readonly myUserId: string
  readonly isAuthor: boolean
  readonly isAnonymous: boolean
  /** Nothing is shown yet. */
  readonly isEntering: boolean
  /** The service hasn't let the user in. */
  readonly hasFailed: boolean
  readonly isSwitching: boolean
  readonly onlineCount: number
  /** The streamer says nothing for a while. */
  readonly isResting: boolean
  /** The first three. */
  readonly topGivers: readonly Giver[]
}

type AskIdentity = (now: {
  readonly current: LiveIdentity | undefined
  readonly isRemembered: boolean
}) => Promise<IdentityChoice | undefined>

type RoomPage = Pick<Page, 'alive' | 'onClose' | 'isCurrent' | 'close'>

/** The visit that counts for each room: one that ends late must not end the next one. */
const visits = new Map<string, symbol>()

/** A visit to a live room, from the question who to be until the page is closed. */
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
    shownBagId: () => bag.shown.get()?.id,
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
    // an anonymous one doesn't say whose it is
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
      void loadTopGivers()
    },
    likes: likes.tellTotal,
    join({ userId, name }) {
      if (isMe(userId)) return
      joining.set((before) => ({ id: (before?.id ?? 0) + 1, name }))
      after('join', JOIN_MS, () => joining.set(undefined))
    },
    bagOpen: bag.show,
    bagJoined: bag.noteJoins,
    bagDrawn: bag.applyDraw,
  }

  function applyEntry(entry: LiveEntry, wantsAnonymous: boolean) {
    const { room, onlineCount, likeTotal, keepsAnonymous, messages } = entry
    const isAnonymous = wantsAnonymous && keepsAnonymous
    state.patch({ room, onlineCount, isAnonymous, isAuthor: isMe(room.authorId), isEntering: false, hasFailed: false })
    likes.tellTotal(likeTotal)
    for (const message of messages) log.add(message)
    if (wantsAnonymous && !isAnonymous) showToast('服务器暂时不支持匿名进入，这次是用公开身份进的', { long: true })
    if (entry.bag && entry.bag.id !== bag.shown.get()?.id) bag.show(entry.bag, false)
  }

  /** The last request to come in. Whoever leaves meanwhile leaves after it. */
  let entering: Promise<boolean> | undefined
  const visit = Symbol(roomId)

  async function enter(wantsAnonymous: boolean): Promise<boolean> {
    visits.set(roomId, visit)
    try {
      const entry = await enterRoom(roomId, wantsAnonymous)
      if (!page.alive) return false
      // nobody is unknown in their own room
      if (wantsAnonymous && isMe(entry.room.authorId)) return enter(false)
      applyEntry(entry, wantsAnonymous)
      return true
    } catch (error) {
      if (!page.alive) return false
      // whoever only wanted another identity is still in
      state.set((now) => ({ ...now, isEntering: false, hasFailed: now.isEntering || now.hasFailed }))
      tellFailure(error, '进直播间失败', showToast)
      return false
    }
  }
  const enterAs = (identity: LiveIdentity) => {
    entering = enter(identity === 'anonymous')
    return entering
  }

  async function isOwnRoom(): Promise<boolean> {
    const room = await fetchRoomCard(roomId).catch(() => undefined)
    if (!room || !page.alive) return false
    state.patch({ room })
    return isMe(room.authorId)
  }

  async function decideIdentity(): Promise<LiveIdentity | undefined> {
    const remembered = await loadIdentity()
    if (remembered === 'public' || (await isOwnRoom())) return 'public'
    if (remembered || !page.alive) return remembered
    const choice = await askIdentity({ current: undefined, isRemembered: true })
    if (choice) await keepIdentity(choice)
    return choice?.identity
  }

  let identity: LiveIdentity = 'public'

  async function start() {
    state.patch({ myUserId: (await session.readUserId()) ?? '' })
    const decided = await decideIdentity()
    if (!page.alive) return
    if (!decided) return page.close()
    identity = decided
    await enterAs(decided)
    if (!page.alive) return
    void loadTopGivers()
    if (state.get().isAuthor) pool.refresh()
    void socket.connect()
  }

  page.onClose(() => {
    socket.close()
    void entering?.then(() => {
      if (visits.get(roomId) !== visit) return
      visits.delete(roomId)
      leaveRoom(roomId).catch(() => {})
    })
  })
  page.onClose(onAppLifecycle((life) => life === 'resumed' && !state.get().isEntering && void bag.checkIfNone()))
  poller(page, { every: 1000, tick: () => bag.checkMissedDraw().catch(console.debug) }).start()
  void start()

  return {
    roomId,
    enteredAt,
    state: state as Watchable<LiveRoomState>,
    /** Whether there is a line to the room. */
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

    /** After the service hasn't let the user in. */
    async enterAgain() {
      state.patch({ isEntering: true })
      await enterAs(identity)
      void loadTopGivers()
    },

    async switchIdentity() {
      const { isAuthor, isSwitching, isEntering, isAnonymous } = state.get()
      if (isAuthor || isSwitching || isEntering) return
      const current = isAnonymous ? 'anonymous' : 'public'
      const choice = await askIdentity({ current, isRemembered: (await loadIdentity()) !== undefined })
      if (!choice) return
      await keepIdentity(choice)
      if (choice.identity === current || !page.alive) return
      identity = choice.identity
      state.patch({ isSwitching: true })
      const isIn = await enterAs(choice.identity)
      state.patch({ isSwitching: false })
      if (!isIn) return
      if (state.get().isAnonymous) showToast('已切换为匿名，大家看到的是「匿名观众」')
      else if (choice.identity === 'public') showToast('已切换为公开身份')
    },

    /** Its author has changed its card. */
    async readAgain() {
      const info = await fetchRoomCard(roomId).catch(() => undefined)
      if (info) state.patch({ room: info })
    },

    /** The author's; nothing is said of how it went. */
    urge: () => void urgeStreamer(roomId).catch(console.debug),
  }
}

export type LiveRoom = ReturnType<typeof createLiveRoom>
