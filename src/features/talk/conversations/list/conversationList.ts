import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import { noticeCounts } from '@/features/notices/systemNotices'
import { announceDeletedConversation, changeConversation } from '@/shared/conversationChanges'
import { fetchDelistedChats } from '@/shared/delistedChats'
import { changeSurely, failAfterLanding, UnclearAnswerError } from '@/shared/outbox'
import type { ConversationRef } from '@/shared/records/references'
import {
  CONVERSATIONS_PER_PAGE,
  deleteConversation,
  fetchConversationPage,
  fetchSystemItem,
  setConversationPinned,
} from '../api'
import { type ConversationItem, pinnedFirst } from './conversation'

/** How long a deleted row takes to close. The same time is in EntryList.module.css. */
const CLOSING_MS = 300

/**
 * How long the first rows wait for the system message and the chats with agents that were taken down. These appear
 * above and between them, and would move them while the user taps.
 */
const LONGEST_WAIT_MS = 3000

/** Whether the deletion was requested, or is done and the row is closing. */
type DeletedRow = 'asked' | 'closing'

/** "unknown" means that the answer was lost and that checking the list failed, too. */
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
  /** The number of the request that `system` comes from. Answers to earlier requests are ignored. */
  let answered = 0
  async function loadSystem() {
    const mine = ++asked
    try {
      const item = await fetchSystemItem()
      if (mine < answered) return
      answered = mine
      system.set(item)
    } catch (error) {
      // the old message stays, and the list can be used anyway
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
        () => failAfterLanding(() => deleteConversation(id)),
        async () => !(await isThere()),
      )
      return 'deleted'
    } catch (error) {
      console.debug('删除会话失败', error)
      return error instanceof UnclearAnswerError ? 'unknown' : 'failed'
    }
  }

  /**
   * A message that is written before the end of the deletion would be deleted, too. So neither the row nor the chat can
   * be used until then.
   */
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

  /** Looks on the page where the row was, and on the next one, because new messages may have moved it down. */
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
  /** Pages after the first may contain conversations that were deleted on another device. */
  let hasOldRows = false
  const renew = async () => {
    await Promise.all([chats.renew(), loadRest()])
    hasOldRows = chats.state.get().items.length > CONVERSATIONS_PER_PAGE
  }

  return {
    ...chats,
    delisted: delisted.state,
    /** Whether all kinds of rows have been loaded once, or have taken too long. */
    isComplete: isComplete as Watchable<boolean>,
    system: system as Watchable<ConversationItem | undefined>,
    /** Rows that can't be used because they are being deleted. */
    deleting: deleting as Watchable<ReadonlyMap<string, DeletedRow>>,
    /** The search stays open while the user is in another tab. */
    search: search as Watchable<{ isOn: boolean; query: string }>,
    toggleSearch: () => search.set(({ isOn }) => ({ isOn: !isOn, query: '' })),
    searchFor: (query: string) => search.patch({ query }),

    async refresh() {
      await Promise.all([chats.refresh(), loadRest()])
    },
    /** Call this when the list is shown again. It updates the first page and keeps the others. */
    renew,
    /** Call this when the user scrolls beyond the first page. It updates the other pages, once after each `renew`. */
    async renewRest() {
      if (!hasOldRows) return
      hasOldRows = false
      await chats.renew({ whole: true })
    },

    /** Throws the service's reason if it refuses. The row then returns to its place. */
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

    /** Call this when the user opens the row. The unread count disappears when the service has confirmed it. */
    async markRead({ id, kind, unread }: ConversationItem) {
      // newer messages are marked as read by the page that opens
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

export const conversationList = perUser(createConversationList)
