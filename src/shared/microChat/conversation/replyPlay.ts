import type { MicroChatMessage } from '../records/message'

interface ReplyPlayOptions {
  /** The longest pause between two replies. */
  readonly longestPause: number
  readonly nameOfAgent: () => string
  /** Called when other messages are visible. */
  readonly changed: () => void
  /** Called when a reply becomes visible. */
  readonly shown: (reply: MicroChatMessage) => void
}

/**
 * Lets replies appear one by one. The list of messages contains all of them from the beginning, and this only hides
 * them. So a reload meanwhile doesn't lose or repeat any, and all are there when the user comes back.
 */
export function createReplyPlay({ longestPause, nameOfAgent, changed, shown }: ReplyPlayOptions) {
  /** What is shown instead of a reply: nothing yet, its version with a typo, or that it was recalled. */
  const covers = new Map<string, MicroChatMessage | undefined>()
  const players = new Set<{ isTyping: boolean }>()

  async function play(replies: readonly MicroChatMessage[]): Promise<void> {
    const player = { isTyping: true }
    /** Never resolves after `stop`. */
    const rest = (milliseconds: number) =>
      new Promise<void>((done) => setTimeout(() => players.has(player) && done(), milliseconds))
    const type = (isTyping: boolean, milliseconds: number) => {
      player.isTyping = isTyping
      changed()
      return rest(milliseconds)
    }
    const cover = (reply: MicroChatMessage, milliseconds: number) => {
      covers.set(reply.id, reply)
      changed()
      return rest(milliseconds)
    }
    players.add(player)
    for (const { id } of replies) covers.set(id, undefined)
    changed()
    for (const [index, reply] of replies.entries()) {
      await rest(Math.min(Math.max(reply.delayMs ?? index * 850 + 700, 300), longestPause))
      if (reply.hesitant) {
        await type(false, 900)
        await type(true, 700)
      }
      if (index === replies.length - 1) player.isTyping = false
      shown(reply)
      if (reply.typoDraft) {
        await cover({ ...reply, content: reply.typoDraft }, 1300)
        const content = `${nameOfAgent().trim() || 'ta'}撤回了一条消息`
        await cover({ ...reply, messageType: 'SYSTEM_TIP', isSystemLike: true, content }, 600)
      }
      covers.delete(reply.id)
      changed()
    }
    players.delete(player)
    changed()
  }

  return {
    play,
    isPlaying: () => players.size > 0,
    isTyping: () => [...players].some((player) => player.isTyping),
    uncovered: (messages: readonly MicroChatMessage[]): readonly MicroChatMessage[] =>
      covers.size === 0
        ? messages
        : messages.flatMap((message) => (covers.has(message.id) ? (covers.get(message.id) ?? []) : message)),
    stop() {
      players.clear()
      covers.clear()
    },
  }
}
