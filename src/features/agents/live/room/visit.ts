import { newRequestId } from '@/core/api'
import type { Page } from '@/core/router'
import { holdName, isHeldElsewhere, knowsOtherTabs } from '@/platform/tabLock'
import { isRefusal, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { enterRoom, fetchRoomCard, leaveRoom } from '../api'
import type { LiveEntry, LiveRoomInfo } from '../records/room'
import { type IdentityChoice, keepIdentity, type LiveIdentity, loadIdentity } from './identity'

export type AskIdentity = (now: {
  readonly current: LiveIdentity | undefined
  readonly isRemembered: boolean
}) => Promise<IdentityChoice | undefined>

interface Room {
  isMe(userId: string): boolean
  /** Shows the room's card before the user has entered. */
  showCard(card: LiveRoomInfo): void
  show(entry: LiveEntry, isAnonymous: boolean): void
  /** `isUnclear`: the service may have accepted the new identity. */
  showFailure(isUnclear: boolean): void
}

/** The latest visit to each room. An older one that ends late must not end it. */
const visits = new Map<string, symbol>()
/** Running requests to leave. Users who come back wait for them, because a late one would end the new visit. */
const leavings = new Map<string, Promise<unknown>>()

/**
 * The service has one visit for each user, no matter in how many tabs. Leaving in one tab would end the anonymity in
 * another tab with the same room. Returns a function that closes the room in this tab and tells whether it is still
 * open in another one.
 */
function openInTab(roomId: string): () => Promise<boolean> {
  const room = `live room ${roomId} `
  const own = room + newRequestId()
  if (!knowsOtherTabs()) return async () => false
  const held = holdName(own)
  return async () => {
    const release = await held
    release?.()
    return isHeldElsewhere(room, own)
  }
}

function leave(roomId: string, isOpenElsewhere: Promise<boolean>) {
  // a failure doesn't matter, because the service also notices by itself that the user has left
  const leaving = isOpenElsewhere
    .then((isOpen) => !isOpen && leaveRoom(roomId))
    .catch(() => {})
    .finally(() => leavings.get(roomId) === leaving && leavings.delete(roomId))
  leavings.set(roomId, leaving)
}

/** Enters and leaves a room, and asks for the user's identity. */
export function createVisit(page: Pick<Page, 'alive' | 'onClose'>, roomId: string, ask: AskIdentity, room: Room) {
  const visit = Symbol(roomId)
  const closeInTab = openInTab(roomId)
  let identity: LiveIdentity = 'public'
  /** The last request to enter. If the page is closed meanwhile, the user leaves after it. */
  let entering: Promise<boolean> | undefined

  async function send(wantsAnonymous: boolean): Promise<boolean> {
    visits.set(roomId, visit)
    await leavings.get(roomId)
    try {
      const entry = await setSurely(() => enterRoom(roomId, wantsAnonymous))
      if (!page.alive) return false
      // authors can't be anonymous in their own room
      if (wantsAnonymous && room.isMe(entry.room.authorId)) return send(false)
      const isAnonymous = wantsAnonymous && entry.keepsAnonymous
      room.show(entry, isAnonymous)
      if (wantsAnonymous && !isAnonymous) showToast('服务器暂时不支持匿名进入，这次是用公开身份进的', { long: true })
      return true
    } catch (error) {
      if (!page.alive) return false
      room.showFailure(!isRefusal(error))
      tellFailure(error, '进直播间失败', showToast)
      return false
    }
  }

  async function isOwnRoom(): Promise<boolean> {
    const card = await fetchRoomCard(roomId).catch(() => undefined)
    if (!card || !page.alive) return false
    room.showCard(card)
    return room.isMe(card.authorId)
  }

  async function decide(): Promise<LiveIdentity | undefined> {
    const remembered = await loadIdentity()
    if (remembered === 'public' || (await isOwnRoom())) return 'public'
    if (remembered || !page.alive) return remembered
    const choice = await ask({ current: undefined, isRemembered: true })
    if (choice) await keepIdentity(choice)
    return choice?.identity
  }

  page.onClose(() => {
    const isOpenElsewhere = closeInTab().catch(() => false)
    void entering?.then(() => {
      if (visits.get(roomId) !== visit) return
      visits.delete(roomId)
      leave(roomId, isOpenElsewhere)
    })
  })

  /** Returns whether the user has entered. */
  const enter = (): Promise<boolean> => {
    entering = send(identity === 'anonymous')
    return entering
  }
  return {
    enter,
    /** Returns false if the user doesn't want to enter. */
    async chooseFirst(): Promise<boolean> {
      const decided = await decide()
      identity = decided ?? identity
      return decided !== undefined
    },
    /** Returns the new identity if the user has chosen another one. */
    async chooseAnother(current: LiveIdentity): Promise<LiveIdentity | undefined> {
      const choice = await ask({ current, isRemembered: (await loadIdentity()) !== undefined })
      if (!choice) return undefined
      await keepIdentity(choice)
      if (choice.identity === current) return undefined
      identity = choice.identity
      return identity
    },
  }
}
