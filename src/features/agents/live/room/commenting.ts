import { holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import type { SocketStatus } from '@/core/reconnectingSocket'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { changeSurely, createRepeatable, isRefusal } from '@/shared/outbox'
import { withoutLines, withReturned } from '@/shared/talk/returnedWords'
import { typedLines } from '@/shared/talk/typedLines'
import { showToast, tellFailure } from '@/ui/feedback'
import { sendBarrage } from '../api'
import type { LiveMessage } from '../records/messages'
import type { ChatLogHolder } from './chatLog'
import type { LivingPage } from './pageTimers'

/** The room tells everybody of a comment about when it answers. */
const ECHO_MS = 1500

interface Room {
  readonly log: ChatLogHolder
  readonly line: Watchable<SocketStatus>
  isOwn(message: LiveMessage): boolean
  show(message: LiveMessage): void
}

/** A comment without an answer. */
interface Unheard {
  readonly content: string
  /** What stood in the room before it. */
  readonly known: ReadonlySet<string>
}

const lines = typedLines('live room')

/**
 * Each room's input outlives the visit: what stands in it, and whether that is on its way. As long as nobody has touched
 * it since an answer got lost, the next tap sends the same comment: the streamer's reply to it costs energy.
 */
const inputs = perUser(() =>
  holderFamily((roomId: string) => {
    const [text, sending, comments] = [lines.of(roomId), stateHolder(false), createRepeatable<LiveMessage>()]
    text.watch(() => sending.get() || comments.forget())
    return { text, comments, sending, unheard: stateHolder<Unheard | undefined>(undefined) }
  }),
)

/** The input below the room. */
export function createCommenting(page: LivingPage, roomId: string, room: Room) {
  const { text: input, comments, sending, unheard } = inputs.of(roomId)

  const findEcho = ({ content, known }: Unheard): LiveMessage | undefined =>
    room.log.state
      .get()
      .messages.find((message) => !known.has(message.id) && message.content.trim() === content && room.isOwn(message))

  /** The answer got lost: when the comment has arrived, the room has told so. */
  async function awaitEcho(comment: Unheard): Promise<LiveMessage | undefined> {
    await new Promise((done) => setTimeout(done, ECHO_MS))
    const echo = findEcho(comment)
    if (!echo && room.line.get() !== 'connected') throw new Error('nobody can tell')
    return echo
  }

  /** It may also turn up later, or at the next visit: left in the input, it would be said twice. */
  room.log.state.watch(() => {
    const comment = unheard.get()
    const echo = comment && findEcho(comment)
    if (!echo) return
    unheard.set(undefined)
    room.log.markSent(echo.id)
    input.set((typed) => withoutLines(typed, comment.content))
  })

  return {
    input,
    sending: sending as Watchable<boolean>,
    /** True when it has arrived, and nothing was written since: then the keyboard may go. */
    async send(): Promise<boolean> {
      const content = input.get().trim()
      if (!content || sending.get()) return false
      sending.set(true)
      // the next one may be written meanwhile
      input.set('')
      const comment = { content, known: new Set(room.log.state.get().messages.map(({ id }) => id)) }
      try {
        const message = await comments.run(content, (id) =>
          changeSurely(
            () => sendBarrage(roomId, content, id),
            () => awaitEcho(comment),
          ),
        )
        unheard.set(undefined)
        room.log.markSent(message.id)
        if (page.alive) room.show(message)
        return input.get() === ''
      } catch (error) {
        unheard.set(isRefusal(error) ? undefined : comment)
        input.set((typed) => withReturned(typed, content))
        if (!tellEnergyShortage(error, page)) tellFailure(error, '弹幕发送失败', showToast)
        return false
      } finally {
        sending.set(false)
      }
    },
  }
}
