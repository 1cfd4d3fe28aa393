import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import { noticeCounts } from '@/features/notices/systemNotices'
import { announceDeletedConversation, changeConversation } from '@/shared/conversationChanges'
import { fetchDelistedChats } from '@/shared/delistedChats'
import { changeSurely, UnclearAnswerError } from '@/shared/outbox'
import type { ConversationRef } from '@/shared/records/references'
import {
  CONVERSATIONS_PER_PAGE,
  deleteConversation,
  fetchConversationPage,
  fetchSystemItem,
  setConversationPinned,
} from '../api'
import { type ConversationItem, pinnedFirst } from './conversation'

/** How long a deleted row takes to close up; as in the styles. */
const CLOSING_MS = 300

/** So long the first rows wait for those that belong above and among them, and would push them from under a finger. */
const LONGEST_WAIT_MS = 3000

/** Its deletion is on its way, or done: then the row closes up. */
type DeletedRow = 'asked' | 'closing'

/** Unknown: there was no answer, and nobody could tell what came of it. */
export type DeletionEnd = 'deleted' | 'failed' | 'unknown'

const change =
  <T extends object>(isMeant: (item: T) => boolean, fields: Partial<T>) =>
  (items: readonly T[]) =>
    items.map((item) => (isMeant(item) ? { ...item, ...fields } : item))

/** The user's conversations, the latest message of the system, and the chats with agents that were taken down. */
function createConversationList() {
  const chats = pagedHolder<ConversationItem>({ load: (page) => fetchConversationPage(page), keyOf: ({ id }) => id })

  const delisted = pagedHolder<ConversationRef>({
    load: async () => ({
      items: (await fetchDelistedChats('ORDINARY')).items.filter(({ canChat }) => !canChat),
      hasMore: false,
    }),
    keyOf: ({ agentId }) => agentId,
  })

  const system = stateHolder<ConversationItem | undefined>(undefined)
  let asked = 0
  /** Which of the questions the row answers. */
  let answered = 0
  async function loadSystem() {
    const mine = ++asked
    try {
      const item = await fetchSystemItem()
      if (mine < answered) return
      answered = mine
      system.set(item)
    } catch (error) {
      // The row that is there is still true, and the list is what counts.
      console.debug('系统消息加载失败', error)
    }
  }

  const deleting = stateHolder<ReadonlyMap<string, DeletedRow>>(new Map())
  const markRow = (id: string, row?: DeletedRow) =>
    deleting.set((rows) => {
      const others = [...rows].filter(([other]) => other !== id)
      return new Map(row ? [...others, [id, row]] : others)
    })

  async function runDeletion(id: string, isThere: () => Promise<boolean>): Promise<DeletionEnd> {
    try {
      await changeSurely(
        () => deleteConversation(id),
        async () => !(await isThere()),
      )
      return 'deleted'
    } catch (error) {
      console.debug('删除会话失败', error)
      return error instanceof UnclearAnswerError ? 'unknown' : 'failed'
    }
  }

  /** What is written before the end would be deleted too: until then neither the row nor the chat can be used. */
  async function remove(id: string, isThere: () => Promise<boolean>, forget: () => Promise<void>) {
    if (deleting.get().has(id)) return undefined
    markRow(id, 'asked')
    const end = await changeConversation(id, undefined, () => runDeletion(id, isThere))
    if (end !== 'deleted') {
      markRow(id)
      return end
    }
    announceDeletedConversation(id)
    markRow(id, 'closing')
    setTimeout(async () => {
      await forget()
      markRow(id)
    }, CLOSING_MS)
    return end
  }

  /** Looks where the row stood, and behind that, as new messages may have moved it down. */
  async function isListed(id: string): Promise<boolean> {
    const place = chats.state.get().items.findIndex((item) => item.id === id)
    const page = Math.floor(Math.max(0, place) / CONVERSATIONS_PER_PAGE)
    const pages = await Promise.all([fetchConversationPage(page), fetchConversationPage(page + 1)])
    return pages.some(({ items }) => items.some((item) => item.id === id))
  }

  const isDelistedListed = async (id: string) =>
    (await fetchDelistedChats('ORDINARY')).items.some(({ agentId }) => agentId === id)

  const search = stateHolder({ isOn: false, query: '' })

  const isComplete = stateHolder(false)
  async function loadRest() {
    const giveUp = setTimeout(() => isComplete.set(true), LONGEST_WAIT_MS)
    await Promise.all([loadSystem(), delisted.refresh()])
    clearTimeout(giveUp)
    isComplete.set(true)
  }
  /** Behind the first page there may be conversations that were removed on another phone. */
  let hasOldRows = false
  const renew = async () => {
    await Promise.all([chats.renew(), loadRest()])
    hasOldRows = chats.state.get().items.length > CONVERSATIONS_PER_PAGE
  }

  return {
    ...chats,
    delisted: delisted.state,
    /** Whether all kinds of rows have come once. */
    isComplete: isComplete as Watchable<boolean>,
    system: system as Watchable<ConversationItem | undefined>,
    /** Rows that are out of reach, because the user deletes them. */
    deleting: deleting as Watchable<ReadonlyMap<string, DeletedRow>>,
    /** It stays on while the user is in another tab. */
    search: search as Watchable<{ isOn: boolean; query: string }>,
    toggleSearch: () => search.set(({ isOn }) => ({ isOn: !isOn, query: '' })),
    searchFor: (query: string) => search.patch({ query }),

    async refresh() {
      await Promise.all([chats.refresh(), loadRest()])
    },
    /** When the list is seen again: it stays as it was left, with what is new. */
    renew,
    /** When somebody looks behind the first page: once after each `renew`. */
    async renewRest() {
      if (!hasOldRows) return
      hasOldRows = false
      await chats.renew({ whole: true })
    },

    /** Throws what the service says when it refuses; the row is back in its place then. */
    async togglePin({ id, pinned }: ConversationItem): Promise<void> {
      const pin = change<ConversationItem>((item) => item.id === id, { pinned: !pinned })
      await chats.edit(
        (items) => pinnedFirst(pin(items)),
        () => setConversationPinned(id, !pinned),
      )
    },

    remove: ({ id }: ConversationItem) =>
      remove(
        id,
        () => isListed(id),
        () => chats.edit((items) => items.filter((item) => item.id !== id)),
      ),

    removeDelisted: ({ agentId }: ConversationRef) =>
      remove(
        agentId,
        () => isDelistedListed(agentId),
        () => delisted.edit((items) => items.filter((item) => item.agentId !== agentId)),
      ),

    /** The user opens it. The number goes once the service knows. */
    async markRead({ id, kind, unread }: ConversationItem) {
      // what has come since is marked by the page that opens
      if (unread === 0) return
      if (kind === 'system') {
        if (await noticeCounts.markNoticeCategorySeen('system')) system.set((item) => item && { ...item, unread: 0 })
      } else if (await noticeCounts.markChatRead(id)) {
        await chats.edit(change<ConversationItem>((item) => item.id === id, { unread: 0 }))
      }
    },
  }
}

export type ConversationList = ReturnType<typeof createConversationList>

/** The signed-in user's. */
export const conversationList = perUser(createConversationList)
