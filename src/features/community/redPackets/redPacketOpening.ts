import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { CommentsClosedException, isCommentsClosed } from '@/core/refusals'
import { haptic } from '@/platform/phone'
import type { CommentRedPacket } from '@/shared/comments/redPacket'
import { energyOverview } from '@/shared/energy'
import { changeSurely } from '@/shared/outbox'
import { fetchRedPacket, grabRedPacket } from './api'
import { isRedPacketFinished } from './redPacketWords'

/** The seal turns for at least this time. */
const SHORTEST_TURN = 260

interface Opening {
  readonly packet: CommentRedPacket
  readonly grabbing: boolean
  /** The user has just received coins. */
  readonly celebrate: boolean
  readonly errorText: string
}

export function createRedPacketOpening(first: CommentRedPacket) {
  const state = stateHolder<Opening>({ packet: first, grabbing: false, celebrate: false, errorText: '' })
  let isClosed = false
  let running: Promise<void> | undefined

  const grab = (): Promise<CommentRedPacket> =>
    changeSurely(
      () => grabRedPacket(first.id),
      async () => {
        const now = await fetchRedPacket(first.id)
        return now.grabbed && now
      },
    )

  async function turnSeal() {
    haptic('medium')
    state.patch({ grabbing: true, errorText: '' })
    try {
      const turn = new Promise((done) => setTimeout(done, SHORTEST_TURN))
      const packet = await grab()
      await turn
      const celebrate = packet.grabbed && packet.myAmount > 0
      state.patch({ packet, grabbing: false, celebrate })
      if (celebrate) haptic('heavy')
      void energyOverview.refresh()
    } catch (error) {
      haptic('light')
      isClosed ||= isCommentsClosed(error)
      // if others have taken everything, the reloaded packet says so, and there is no error to show
      const packet = (await fetchRedPacket(first.id).catch(() => undefined)) ?? state.get().packet
      const isTold = isFailureTold(error) || isRedPacketFinished(packet)
      const told = isTold ? '' : apiErrorTextOr(error, '抢红包失败，请重试')
      state.patch({ packet, grabbing: false, errorText: isClosed ? new CommentsClosedException().message : told })
    }
  }

  return {
    state: state as Watchable<Opening>,
    /**
     * Resolves at the end of the last attempt, which may be after the dialog was closed. Undefined without an attempt.
     */
    outcome: () => running,
    /** The author has closed the comments. */
    isClosed: () => isClosed,
    isDone: () => state.get().packet.grabbed || isRedPacketFinished(state.get().packet),

    open() {
      const { grabbing, packet } = state.get()
      if (!grabbing && !packet.grabbed) running = turnSeal()
    },
  }
}
