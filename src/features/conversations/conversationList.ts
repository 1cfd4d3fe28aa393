import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import { noticeCounts } from '@/features/notices'
import { fetchDelistedChats } from '@/shared/delistedChats'
import { isRefusal } from '@/shared/outbox'
import type { ConversationRef } from '@/shared/records/references'
import { deleteConversation, fetchConversationPage, fetchSystemItem, setConversationPinned } from './api'
import { type ConversationItem, pinnedFirst } from './conversation'

/** How long a deleted row takes to close up; as in the styles. */
const CLOSING_MS = 300

const change =
  <T extends object>(isMeant: (item: T) => boolean, fields: Partial<T>) =>
  (items: readonly T[]) =>
    items.map((item) => (isMeant(item) ? { ...item, ...fields } : item))

/** The user's conversations, the latest message of the system, and the chats with agents that were taken down. */
export function createConversationList() {
  /** Rows have left the pages that are loaded: the next page begins that much earlier than it did. */
  let hasMovedUp = false

  const chats = pagedHolder<ConversationItem>({
    async load(page) {
      if (!hasMovedUp || page === 0) return fetchConversationPage(page)
      const [before, next] = await Promise.all([fetchConversationPage(page - 1), fetchConversationPage(page)])
      hasMovedUp = false
      return { ...next, items: [...before.items, ...next.items] }
    },
    keyOf: ({ id }) => id,
  })

  const delisted = pagedHolder<ConversationRef>({
    load: async () => ({
      items: (await fetchDelistedChats('ORDINARY')).items.filter(({ canChat }) => !canChat),
      hasMore: false,
    }),
    keyOf: ({ modelId }) => modelId,
  })

  const system = stateHolder<ConversationItem | undefined>(undefined)
  let newestSystem = 0
  async function loadSystem() {
    const mine = ++newestSystem
    try {
      const item = await fetchSystemItem()
      if (mine === newestSystem) system.set(item)
    } catch (error) {
      // The row that is there is still true, and the list is what counts.
      console.debug('系统消息加载失败', error)
    }
  }

  /** Ids of rows that close up, because they were deleted. */
  const closing = stateHolder<ReadonlySet<string>>(new Set())

  /** True when it is done. The row takes a moment to close up. */
  async function remove(id: string, forget: () => Promise<void>): Promise<boolean> {
    if (closing.get().has(id)) return false
    try {
      await deleteConversation(id)
    } catch (error) {
      console.debug('删除会话失败', error)
      // It may be gone although the answer was lost: then the row goes too.
      if (!isRefusal(error)) void renew()
      return false
    }
    closing.set((ids) => new Set(ids).add(id))
    setTimeout(async () => {
      await forget()
      closing.set((ids) => new Set([...ids].filter((other) => other !== id)))
    }, CLOSING_MS)
    return true
  }

  const search = stateHolder({ isOn: false, query: '' })

  const loadRest = () => Promise.all([loadSystem(), delisted.refresh()])
  const renew = async () => {
    await Promise.all([chats.renew(), loadRest()])
  }

  return {
    ...chats,
    delisted: delisted.state,
    system: system as Watchable<ConversationItem | undefined>,
    closing: closing as Watchable<ReadonlySet<string>>,
    /** It stays on while the user is in another tab. */
    search: search as Watchable<{ isOn: boolean; query: string }>,
    toggleSearch: () => search.set(({ isOn }) => ({ isOn: !isOn, query: '' })),
    searchFor: (query: string) => search.patch({ query }),

    async refresh() {
      await Promise.all([chats.refresh(), loadRest()])
    },
    /** When the list is seen again: it stays as it was left, with what is new. */
    renew,

    /** Throws what the service says when it refuses; the row is back in its place then. */
    togglePin({ id, pinned }: ConversationItem): Promise<void> {
      hasMovedUp ||= pinned
      return chats.edit(
        (items) => pinnedFirst(change<ConversationItem>((item) => item.id === id, { pinned: !pinned })(items)),
        () => setConversationPinned(id, !pinned),
      )
    },

    remove: ({ id }: ConversationItem) =>
      remove(id, () => {
        hasMovedUp = true
        return chats.edit((items) => items.filter((item) => item.id !== id))
      }),

    removeDelisted: ({ modelId }: ConversationRef) =>
      remove(modelId, () => delisted.edit((items) => items.filter((item) => item.modelId !== modelId))),

    /** The user opens it. The number goes once the service knows. */
    async markRead({ id, kind }: ConversationItem) {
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
