import { apiErrorTextOr, hasCode } from '@/core/api'
import { holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import type { SocketStatus } from '@/core/reconnectingSocket'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { changeSurely, createRepeatable } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { sendBarrage } from '../api'
import type { LiveMessage } from '../records/messages'
import type { ChatLogHolder } from './chatLog'
import type { LivingPage } from './pageTimers'

const ENERGY_SHORT = 40201
/** The room tells everybody of a comment about when it answers. */
const ECHO_MS = 1500

interface Room {
  readonly log: ChatLogHolder
  readonly line: Watchable<SocketStatus>
  isOwn(message: LiveMessage): boolean
  show(message: LiveMessage): void
}

/**
 * Each room's input outlives the visit: what stands in it, and whether that is on its way. As long as nobody has touched
 * it since an answer got lost, the next tap sends the same comment: the streamer's reply to it costs energy.
 */
const inputs = perUser(() =>
  holderFamily((_roomId: string) => {
    const [text, comments] = [stateHolder(''), createRepeatable<LiveMessage>()]
    text.watch(comments.forget)
    return { text, comments, sending: stateHolder(false) }
  }),
)

/** The input below the room. */
export function createCommenting(page: LivingPage, roomId: string, room: Room) {
  const { text: input, comments, sending } = inputs.of(roomId)

  /** The answer got lost: when the comment has arrived, the room has told so. */
  async function findEcho(content: string, before: readonly LiveMessage[]): Promise<LiveMessage | undefined> {
    await new Promise((done) => setTimeout(done, ECHO_MS))
    const news = room.log.state.get().messages.filter((message) => !before.includes(message))
    const echo = news.find((message) => message.content.trim() === content && room.isOwn(message))
    if (!echo && room.line.get() !== 'connected') throw new Error('nobody can tell')
    return echo
  }

  return {
    input,
    sending: sending as Watchable<boolean>,
    /** True when it has arrived: then the keyboard may go. */
    async send(): Promise<boolean> {
      const typed = input.get()
      const content = typed.trim()
      if (!content || sending.get()) return false
      sending.set(true)
      const before = room.log.state.get().messages
      try {
        const message = await comments.run(content, (id) =>
          changeSurely(
            () => sendBarrage(roomId, content, id),
            () => findEcho(content, before),
          ),
        )
        room.log.markSent(message.id)
        // what was typed since is the next one
        if (input.get() === typed) input.set('')
        if (page.alive) room.show(message)
        return true
      } catch (error) {
        const say = () => tellFailure(error, '弹幕发送失败', showToast)
        if (page.alive && hasCode(error, ENERGY_SHORT)) void showEnergyShortageDialog(apiErrorTextOr(error, '能量不足'))
        else say()
        return false
      } finally {
        sending.set(false)
      }
    },
  }
}
