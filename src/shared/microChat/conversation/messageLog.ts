import type { JsonObject } from '@/core/json'
import { awaitConversationChanges } from '@/shared/conversationChanges'
import type { MicroChatMessage } from '../records/message'
import { keepSame } from '../records/messageList'
import { conversationKeyOf, type Road } from '../roads'
import { createMessageReader, fillsScreen, isLong } from './messageReader'

type Messages = readonly MicroChatMessage[]
type Step = (messages: Messages) => Messages

interface Log {
  /** Oldest first. */
  readonly messages: Messages
  /** How much of it has been read. */
  readonly extent: 'none' | 'newest' | 'all'
  /** As the last load had them. */
  readonly loaded: Messages
  /** What was learned since the newest load began, which may not know it. */
  readonly news: readonly Step[]
}

const EMPTY: Log = { messages: [], extent: 'none', loaded: [], news: [] }

/** After a mere look without news all stays, also what was taken back only here. */
function endLoad(log: Log, loaded: Messages, isMereLook: boolean): Log {
  const isSame = isMereLook && keepSame(log.loaded, loaded) === log.loaded
  const messages = isSame ? log.messages : log.news.reduce((all, step) => step(all), loaded)
  return { ...log, messages: keepSame(log.messages, messages), extent: 'all', loaded }
}

/** What the service has of one conversation, loaded as often as somebody asks. It outlives the chat that shows it. */
export function createMessageLog(road: Pick<Road, 'scope' | 'outbox' | 'load'>, id: string) {
  const reader = createMessageReader()
  let log = EMPTY
  let loads = 0

  /** Tells whether no other load has begun since. */
  const watchLoads = () => {
    const mine = loads
    return () => mine === loads
  }
  /** Nobody waits for the load that runs. */
  const stop = () => void loads++

  return {
    get: () => log,
    /** Messages have come in another way, or are other ones now. */
    learn(step: Step) {
      log = { ...log, messages: step(log.messages), news: [...log.news, step] }
    },
    clear() {
      log = EMPTY
    },
    watchLoads,
    stop,

    /**
     * Of several loads the newest counts: answers whether this one did. One that doesn't never fails. Of a long
     * conversation the newest messages come first, and the others are read when these can be seen.
     */
    async load(isMereLook: boolean, onNewest: () => void): Promise<boolean> {
      stop()
      const isNewest = watchLoads()
      const isFirst = () => isNewest() && log.extent === 'none'
      const showNewest = (lines: readonly JsonObject[]) => {
        if (!isFirst() || !fillsScreen(lines)) return
        log = { ...log, messages: reader.readNewest(lines), extent: 'newest' }
        onNewest()
      }
      log = { ...log, news: [] }
      try {
        await road.outbox.ready()
        await awaitConversationChanges(conversationKeyOf(road, id))
        const lines = await road.load(id, isFirst() ? showNewest : undefined)
        if (isLong(lines)) showNewest(lines)
        const messages = isNewest() ? await reader.readAll(lines, isNewest) : []
        if (isNewest()) log = endLoad(log, messages, isMereLook)
        return isNewest()
      } catch (error) {
        if (isNewest()) throw error
        return false
      }
    },
  }
}

export type MessageLog = ReturnType<typeof createMessageLog>
