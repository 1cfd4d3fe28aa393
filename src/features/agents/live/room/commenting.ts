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

/** How long to wait after a lost answer until the comment appears in the room. */
const ECHO_MS = 1500

interface Room {
  readonly log: ChatLogHolder
  readonly line: Watchable<SocketStatus>
  isOwn(message: LiveMessage): boolean
  show(message: LiveMessage): void
}

/** A comment whose answer got lost. */
interface Unheard {
  readonly content: string
  /** The messages that were in the room before it. */
  readonly known: ReadonlySet<string>
}

const lines = typedLines('live room')

/**
 * The input of each room is kept when the user leaves, together with a comment that is being sent. If an answer got
 * lost and the user hasn't changed the text, the next tap repeats the same comment, because the streamer's reply costs
 * energy.
 */
const inputs = perUser(() =>
  holderFamily((roomId: string) => {
    const [text, sending, comments] = [lines.of(roomId), stateHolder(false), createRepeatable<LiveMessage>()]
    text.watch(() => sending.get() || comments.forget())
    return { text, comments, sending, unheard: stateHolder<Unheard | undefined>(undefined) }
  }),
)

/** The comment input of the room. */
export function createCommenting(page: LivingPage, roomId: string, room: Room) {
  const { text: input, comments, sending, unheard } = inputs.of(roomId)

  const findEcho = ({ content, known }: Unheard): LiveMessage | undefined =>
    room.log.state
      .get()
      .messages.find((message) => !known.has(message.id) && message.content.trim() === content && room.isOwn(message))

  /** After a lost answer, looks for the comment in the room. */
  async function awaitEcho(comment: Unheard): Promise<LiveMessage | undefined> {
    await new Promise((done) => setTimeout(done, ECHO_MS))
    const echo = findEcho(comment)
    if (!echo && room.line.get() !== 'connected') throw new Error('nobody can tell')
    return echo
  }

  /** The comment can still appear later. Its text must then leave the input, or it would be sent twice. */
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
    /** Returns true if the comment has arrived and nothing was typed since. The keyboard can then close. */
    async send(): Promise<boolean> {
      const content = input.get().trim()
      if (!content || sending.get()) return false
      sending.set(true)
      // the user can type the next comment meanwhile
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
