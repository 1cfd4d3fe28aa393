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
  /** How much of the conversation was loaded. */
  readonly extent: 'none' | 'newest' | 'all'
  /** The messages of the last load. */
  readonly loaded: Messages
  /** The changes since the newest load has begun, because its answer may not contain them. */
  readonly news: readonly Step[]
  /** The changes that were only made on this device, until the next full load. */
  readonly own: readonly Step[]
}

const EMPTY: Log = { messages: [], extent: 'none', loaded: [], news: [], own: [] }

/** If a regular check finds nothing new, everything stays. */
function endLoad(log: Log, loaded: Messages, isMereLook: boolean): Log {
  const isSame = isMereLook && keepSame(log.loaded, loaded) === log.loaded
  const own = isMereLook ? log.own : log.own.filter((step) => log.news.includes(step))
  const messages = isSame ? log.messages : [...own, ...log.news].reduce((all, step) => step(all), loaded)
  return { ...log, messages: keepSame(log.messages, messages), extent: 'all', loaded, own }
}

/** The messages of one conversation at the service. They are kept after the chat is closed. */
export function createMessageLog(road: Pick<Road, 'scope' | 'outbox' | 'load'>, id: string) {
  const reader = createMessageReader()
  let log = EMPTY
  let loads = 0

  /** Returns a function that says whether no newer load has begun since. */
  const watchLoads = () => {
    const mine = loads
    return () => mine === loads
  }
  /** Makes the answer of a running load useless. */
  const stop = () => void loads++

  return {
    get: () => log,
    /** Adds or changes messages without loading. */
    learn(step: Step, isOnlyHere = false) {
      const own = isOnlyHere ? [...log.own, step] : log.own
      log = { ...log, messages: step(log.messages), news: [...log.news, step], own }
    },
    clear() {
      log = EMPTY
    },
    watchLoads,
    stop,

    /**
     * Returns whether this load counts: only the newest one does, and the others never fail. In a long conversation the
     * newest messages are shown first (`onNewest`), and then the others are read.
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
