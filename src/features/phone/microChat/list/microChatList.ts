import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { changeConversation } from '@/shared/conversationChanges'
import { loadHiddenConversations } from '@/shared/delistedChats'
import { putDraft, savedDraft } from '@/shared/microChat/api'
import { nextMicros } from '@/shared/microChat/nextMicros'
import { chatRoad, conversationKeyOf, groupRoad } from '@/shared/microChat/roads'
import { failAfterLanding, isRefusal, setSurely } from '@/shared/outbox'
import type { ConversationRef } from '@/shared/records/references'
import {
  clearChats,
  clearConversation,
  fetchChats,
  fetchDrafts,
  fetchGroupChats,
  hideChats,
  hideConversation,
  pinChat,
} from './api'
import {
  attachDrafts,
  type ConversationEntry,
  type EntryDraft,
  isSameConversation,
  sortConversations,
} from './conversationEntry'
import { createHiddenChats } from './hiddenChats'
import { publishEntries } from './publishEntries'

export interface MicroChatListState {
  /** Chats with agents and groups. */
  readonly entries: readonly ConversationEntry[]
  /** Chats with agents that were taken down, except those that the user has hidden on this device. */
  readonly delisted: readonly ConversationRef[]
  /** Nothing has been loaded yet. */
  readonly loading: boolean
  /** Why the newest load failed. */
  readonly error: unknown
  /** Either the chats with agents or the groups are missing, because they have never been loaded successfully. */
  readonly isPartial: boolean
  /** An action on rows is running. There is only one at a time. */
  readonly busy: boolean
}

type Change = (entries: readonly ConversationEntry[]) => readonly ConversationEntry[]

const isChat = (entry: ConversationEntry) => !entry.isGroup
const isGroup = (entry: ConversationEntry) => entry.isGroup

const keyOfEntry = (entry: Pick<ConversationEntry, 'isGroup' | 'targetId'>) =>
  conversationKeyOf(entry.isGroup ? groupRoad : chatRoad, entry.targetId)

const emptied = (entry: ConversationEntry): ConversationEntry => ({
  ...entry,
  lastMessage: '',
  lastMessageType: 'TEXT',
  lastTime: '',
  unreadCount: 0,
})

/** Moves a newly pinned conversation to the top, and an unpinned one to the top of the others. */
function movePinned(entries: readonly ConversationEntry[], entry: ConversationEntry, isPinned: boolean) {
  const others = entries.filter((other) => !isSameConversation(other, entry))
  const index = isPinned ? 0 : others.findIndex((other) => !other.isPinned)
  const at = index < 0 ? others.length : index
  return [...others.slice(0, at), { ...entry, isPinned }, ...others.slice(at)]
}

/** Deletes the draft of a removed conversation. Otherwise it would be back with the next message. */
async function clearDraft({ isGroup, targetId, name, avatarUrl, draft }: ConversationEntry): Promise<void> {
  if (!draft) return
  try {
    const face = { displayName: name, avatarUrl: avatarUrl ?? null }
    const draftType = isGroup ? 'GROUP' : 'CHAT'
    await putDraft({ draftType, targetId, content: '', clientRevision: nextMicros(draft.clientRevision), ...face })
  } catch (error) {
    console.debug('移出会话后清理草稿失败:', error)
  }
}

/** The messenger's conversations. They outlive their page, because it closes when the user opens another tab. */
export function createMicroChatList() {
  const state = stateHolder<MicroChatListState>({
    entries: [],
    delisted: [],
    loading: true,
    error: undefined,
    isPartial: false,
    busy: false,
  })
  const hiddenChats = createHiddenChats()
  let running: Promise<unknown> | undefined
  let changes = 0
  let drafts: readonly EntryDraft[] = []

  let isOwn = true
  session.onUserChange(() => {
    isOwn = false
  })
  const show = (entries: readonly ConversationEntry[], more: Partial<MicroChatListState> = {}) =>
    state.patch({ ...more, entries: attachDrafts(entries, drafts) })
  const sort = (entries: readonly ConversationEntry[]) => sortConversations(attachDrafts(entries, drafts))

  /** Keeps a draft that was saved on this device if the loaded one is older. */
  function keepDraft(draft: EntryDraft) {
    const isOther = ({ draftType, targetId }: EntryDraft) =>
      draftType !== draft.draftType || targetId !== draft.targetId
    const known = drafts.find((one) => !isOther(one))
    if (!known || known.clientRevision < draft.clientRevision) drafts = [...drafts.filter(isOther), draft]
  }
  savedDraft.watch((draft) => {
    if (!draft || !isOwn) return
    keepDraft({ ...draft, updatedAt: new Date() })
    show(sort(state.get().entries))
  })

  /** Chats and groups need two requests. If one fails, the rows that it brought earlier are kept. */
  async function fetchAll() {
    const saved: EntryDraft[] = []
    const stop = savedDraft.watch((draft) => draft && saved.push({ ...draft, updatedAt: new Date() }))
    const [chats, groups, written] = await Promise.allSettled([fetchChats(), fetchGroupChats(), fetchDrafts()])
    stop()
    if (written.status === 'fulfilled') {
      drafts = written.value
      saved.forEach(keepDraft)
    } else console.debug('微聊草稿列表加载失败:', written.reason)
    const { entries } = state.get()
    const hasChats = chats.status === 'fulfilled'
    const rows = [
      hasChats ? chats.value : entries.filter(isChat),
      groups.status === 'fulfilled' ? groups.value : entries.filter(isGroup),
    ]
    const failures = [chats, groups].map((answer) => answer.status === 'rejected' && answer.reason)
    return {
      entries: sortConversations(rows.flat()),
      hasChats,
      error: failures.find(Boolean) || undefined,
      isPartial: failures.some((failure, index) => failure && rows[index]?.length === 0),
    }
  }

  async function run(): Promise<unknown> {
    void loadDelisted()
    if (state.get().entries.length === 0 && state.get().error) state.patch({ loading: true, error: undefined })
    let known: number
    let answer: Awaited<ReturnType<typeof fetchAll>>
    do {
      // an answer that was requested before the user's last change would undo it
      known = changes
      answer = await fetchAll()
    } while (known !== changes)
    const { entries, hasChats, error, isPartial } = answer
    if (error) console.debug('获取聊天列表失败:', error)
    show(sort(entries), { loading: false, error, isPartial })
    if (isOwn && hasChats) publishEntries(entries)
    return error
  }

  let delistedLoads = 0
  async function loadDelisted() {
    const mine = ++delistedLoads
    const found = await loadHiddenConversations('DEZIV')
    const hidden = await hiddenChats.read()
    if (found === 'failed' || mine !== delistedLoads) return
    state.patch({ delisted: found === 'notSupported' ? [] : found.filter(({ agentId }) => !hidden.includes(agentId)) })
  }

  /** Loads the list, or waits for a load that is already running. Never rejects: it resolves to the error. */
  function load(): Promise<unknown> {
    running ??= run().finally(() => {
      running = undefined
    })
    return running
  }

  /** Sends a request and changes the rows after it has succeeded. Resolves to false if another action is running. */
  async function act(request: () => Promise<unknown>, change: Change): Promise<boolean> {
    if (state.get().busy) return false
    state.patch({ busy: true })
    try {
      await request()
      changes++
      show(change(state.get().entries))
      return true
    } catch (error) {
      // the service may have carried it out anyway, so load the rows again
      if (!isRefusal(error)) {
        changes++
        void load()
      }
      throw error
    } finally {
      state.patch({ busy: false })
    }
  }

  return {
    state: state as Watchable<MicroChatListState>,
    /** The scroll position of the list. */
    place: stateHolder({ top: 0 }) as Watchable<{ top: number }>,

    load,

    togglePin: (entry: ConversationEntry) =>
      act(
        () => setSurely(() => pinChat(entry.targetId, !entry.isPinned)),
        (entries) => movePinned(entries, entry, !entry.isPinned),
      ),

    remove: (entry: ConversationEntry) =>
      act(
        async () => {
          await setSurely(() => hideConversation(entry))
          await clearDraft(entry)
        },
        (entries) => entries.filter((other) => !isSameConversation(other, entry)),
      ),

    /** Deletes all messages. If the chat is open, it is loaded again by itself. */
    clear: (entry: ConversationEntry) =>
      act(
        () =>
          changeConversation(keyOfEntry(entry), undefined, () =>
            setSurely(() => failAfterLanding(() => clearConversation(entry))),
          ),
        (entries) => entries.map((other) => (isSameConversation(other, entry) ? emptied(other) : other)),
      ),

    removeAll(agentIds: readonly string[]) {
      const isMeant = (entry: ConversationEntry) => isChat(entry) && agentIds.includes(entry.targetId)
      return act(
        async () => {
          await setSurely(() => hideChats(agentIds))
          await Promise.all(state.get().entries.filter(isMeant).map(clearDraft))
        },
        (entries) => entries.filter((entry) => !isMeant(entry)),
      )
    },

    clearAll(agentIds: readonly string[]) {
      let request: Promise<unknown> | undefined
      const clearOnce = () => {
        request ??= setSurely(() => failAfterLanding(() => clearChats(agentIds)))
        return request
      }
      const keys = agentIds.map((targetId) => keyOfEntry({ isGroup: false, targetId }))
      return act(
        () => Promise.all(keys.map((key) => changeConversation(key, undefined, clearOnce))),
        (entries) =>
          entries.map((entry) => (isChat(entry) && agentIds.includes(entry.targetId) ? emptied(entry) : entry)),
      )
    },

    /** Hides a chat on this device only. */
    async hideDelisted({ agentId }: ConversationRef) {
      await hiddenChats.hide(agentId)
      state.patch({ delisted: state.get().delisted.filter((chat) => chat.agentId !== agentId) })
    },
  }
}

export type MicroChatList = ReturnType<typeof createMicroChatList>

export const microChatList = perUser(createMicroChatList)
