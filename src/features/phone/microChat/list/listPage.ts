import { onAppLifecycle } from '@/core/appLife'
import { stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { delistedMatchesQuery, type MergedConversation, mergeDelistedByTime } from '@/shared/delistedChats'
import { introduce } from '@/shared/microChat/header/headers'
import { followAllLateChanges } from '@/shared/microChat/lateChanges'
import { boxesOf, chatRoad, groupRoad } from '@/shared/microChat/roads'
import { showToast, tellFailure } from '@/ui/feedback'
import { type ConversationEntry, matchesSearch } from './conversationEntry'
import { loadFailureText } from './listFailures'
import { type MicroChatList, type MicroChatListState, microChatList } from './microChatList'

export interface ListPageState {
  readonly query: string
  /** Ids of the selected chats; undefined if the user isn't selecting chats. */
  readonly selected: ReadonlySet<string> | undefined
}

const MOST_SELECTED = 100
const FULL = `单次最多选择${MOST_SELECTED}个单聊`

const canBeSelected = ({ isGroup, targetId }: ConversationEntry) => !isGroup && targetId !== ''

/** The rows that are shown. While the user is selecting, these are only chats that can be selected. */
export function arrangeList(
  { entries, delisted }: Pick<MicroChatListState, 'entries' | 'delisted'>,
  { query, selected }: ListPageState,
): readonly MergedConversation<ConversationEntry>[] {
  const found = entries.filter((entry) => (!selected || canBeSelected(entry)) && matchesSearch(entry, query))
  if (selected || delisted.length === 0) return found.map((conversation) => ({ conversation }))
  const listed = new Set(entries.filter(canBeSelected).map(({ targetId }) => targetId))
  return mergeDelistedByTime({
    conversations: found,
    delisted: delisted.filter((chat) => !listed.has(chat.agentId) && delistedMatchesQuery(chat, query)),
    idOf: ({ isGroup, targetId }) => (isGroup ? `group:${targetId}` : targetId),
    timeOf: ({ activeAt }) => activeAt,
    isLeading: ({ isPinned }) => isPinned,
    hasMore: false,
  })
}

/**
 * The search and selection on the list's page. The conversations themselves are in `microChatList`, which outlives the
 * page.
 */
export function createListPage(page: Page, list: MicroChatList = microChatList) {
  const state = stateHolder<ListPageState>({ query: '', selected: undefined })

  const select = (ids: Iterable<string>) => state.patch({ selected: new Set(ids) })
  const stop = list.state.watch(({ entries }) => {
    const { selected } = state.get()
    if (!selected) return
    const left = entries.filter((entry) => canBeSelected(entry) && selected.has(entry.targetId))
    if (left.length < selected.size) select(left.map(({ targetId }) => targetId))
  })
  page.onClose(stop)

  /** Reports a failure, unless the page itself already shows it. */
  async function load(isRefresh: boolean): Promise<void> {
    const error = await list.load()
    const isSeen = page.alive && page.isCurrent()
    const { entries, isPartial } = list.state.get()
    if (error !== undefined && isSeen && (isRefresh || (entries.length > 0 && !isPartial)))
      tellFailure(error, '', () => showToast(loadFailureText(error)))
  }
  const refresh = () => load(true)

  async function openAside(...target: Parameters<typeof router.push>): Promise<void> {
    await router.push(...target)
    if (page.alive) await refresh()
  }

  /**
   * Loads the list again when there may be new messages: after the user has returned, or when the agent has replied to
   * a message that was sent before the user left the chat.
   */
  const lookAgain = () => {
    if (page.isCurrent()) void list.load()
  }
  for (const box of [chatRoad, groupRoad].flatMap(boxesOf)) {
    let open = box.state.get().length
    const follow = (entries: readonly unknown[]) => {
      if (entries.length < open) lookAgain()
      open = entries.length
    }
    page.onClose(box.state.watch(follow))
  }
  followAllLateChanges(page, lookAgain)
  page.onClose(onAppLifecycle((life) => life === 'resumed' && lookAgain()))

  // the user will probably open a chat next, so its code is loaded in advance
  void load(false).then(() => router.prepare('/dezIVChat'))
  return {
    state: state as Watchable<ListPageState>,
    refresh,
    retry: () => void load(false),
    search: (query: string) => state.patch({ query }),

    open({ isGroup, targetId, name, avatarUrl }: ConversationEntry) {
      if (isGroup) return openAside('/dezIVGroup', { group_id: targetId, group_name: name })
      introduce({ agentId: targetId, name, avatarUrl })
      return openAside('/dezIVChat', targetId)
    },
    openSpark: ({ targetId }: ConversationEntry) => openAside('/dezIVSpark', { model_id: targetId }),
    addFriend: () => openAside('/dezIVAgentDiscover'),
    createGroup: () => openAside('/dezIVCreateGroup'),

    startSelecting() {
      if (list.state.get().entries.some(canBeSelected)) select([])
      else showToast('暂无可管理的单聊')
    },
    stopSelecting() {
      if (!list.state.get().busy) state.patch({ selected: undefined })
    },
    toggle({ targetId }: ConversationEntry) {
      const { selected } = state.get()
      if (!selected || list.state.get().busy) return
      if (selected.has(targetId)) select([...selected].filter((id) => id !== targetId))
      else if (selected.size < MOST_SELECTED) select([...selected, targetId])
      else showToast(FULL)
    },
    /** Selects all chats that are shown. If they are all selected already, it unselects them. */
    toggleAll() {
      const { selected } = state.get()
      if (!selected || list.state.get().busy) return
      const ids = arrangeList(list.state.get(), state.get()).flatMap((row) =>
        'conversation' in row ? [row.conversation.targetId] : [],
      )
      if (ids.every((id) => selected.has(id))) return select([...selected].filter((id) => !ids.includes(id)))
      const all = [...new Set([...selected, ...ids])]
      select(all.slice(0, MOST_SELECTED))
      if (ids.length > MOST_SELECTED) showToast(`已选择前${MOST_SELECTED}个单聊`)
      else if (all.length > MOST_SELECTED) showToast(FULL)
    },
    /** Called after an action on the selected chats has succeeded. */
    endSelecting: () => state.patch({ selected: undefined }),
  }
}

export type ListPage = ReturnType<typeof createListPage>
