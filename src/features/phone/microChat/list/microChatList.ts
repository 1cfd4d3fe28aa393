import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { changeConversation } from '@/shared/conversationChanges'
import { loadHiddenConversations } from '@/shared/delistedChats'
import { putDraft, savedDraft } from '@/shared/microChat/api'
import { nextMicros } from '@/shared/microChat/nextMicros'
import { chatRoad, conversationKeyOf, groupRoad } from '@/shared/microChat/roads'
import { isRefusal, setSurely } from '@/shared/outbox'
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
  /** Chats with agents that were taken down, as far as they are to be seen on this phone. */
  readonly delisted: readonly ConversationRef[]
  /** Nothing has ever come. */
  readonly loading: boolean
  /** Why the newest load failed. */
  readonly error: unknown
  /** All chats with agents are missing, or all groups: only the others have ever come. */
  readonly isPartial: boolean
  /** Something is being done to rows; one thing at a time. */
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

/** Pinned ones go to the top; one that is let go stands first among the others. */
function movePinned(entries: readonly ConversationEntry[], entry: ConversationEntry, isPinned: boolean) {
  const others = entries.filter((other) => !isSameConversation(other, entry))
  const index = isPinned ? 0 : others.findIndex((other) => !other.isPinned)
  const at = index < 0 ? others.length : index
  return [...others.slice(0, at), { ...entry, isPinned }, ...others.slice(at)]
}

/** What is written in it goes too, or it would stand there again with the next message. */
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

/** The messenger's conversations. They outlive their page, as its tabs take each other's place. */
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

  /** What was saved here is newer than what a load may bring. */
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

  /** Chats and groups are two requests: where one fails, the rows that it brought before stay. */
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
      // An answer that was asked for before the user changed something would undo it.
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

  /** Joins the load that is running. Never rejects: answers why it failed. */
  function load(): Promise<unknown> {
    running ??= run().finally(() => {
      running = undefined
    })
    return running
  }

  /** Answers false when something else is being done. The rows change once the service has said yes. */
  async function act(request: () => Promise<unknown>, change: Change): Promise<boolean> {
    if (state.get().busy) return false
    state.patch({ busy: true })
    try {
      await request()
      changes++
      show(change(state.get().entries))
      return true
    } catch (error) {
      // it may have been done all the same: then the rows tell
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
    /** Where the list was left. */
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

    /** An open chat begins anew by itself. */
    clear: (entry: ConversationEntry) =>
      act(
        () => changeConversation(keyOfEntry(entry), undefined, () => setSurely(() => clearConversation(entry))),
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
        request ??= setSurely(() => clearChats(agentIds))
        return request
      }
      const keys = agentIds.map((targetId) => keyOfEntry({ isGroup: false, targetId }))
      return act(
        () => Promise.all(keys.map((key) => changeConversation(key, undefined, clearOnce))),
        (entries) =>
          entries.map((entry) => (isChat(entry) && agentIds.includes(entry.targetId) ? emptied(entry) : entry)),
      )
    },

    /** Only from this phone's list. */
    async hideDelisted({ agentId }: ConversationRef) {
      await hiddenChats.hide(agentId)
      state.patch({ delisted: state.get().delisted.filter((chat) => chat.agentId !== agentId) })
    },
  }
}

export type MicroChatList = ReturnType<typeof createMicroChatList>

/** The signed-in user's. */
export const microChatList = perUser(createMicroChatList)
