/*
 * Builds the flat rows of a conversation list from ordinary conversations, an optional system
 * conversation and delisted chats. One path puts the pinned items under a heading and the rest
 * under another, the other filters by a query and has no headings. Both go through `merge`, which
 * leaves the placing by time to `mergeDelistedByTime` and then gives each result its row key.
 */
import { delistedMatchesQuery, type MergedConversation, mergeDelistedByTime } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { type ConversationItem, matchesQuery } from './conversation'

/** A row of the messages tab: a heading, a conversation, or a chat whose agent was taken down. */
export type ListEntry =
  | { readonly key: string; readonly label: string }
  | { readonly key: string; readonly item: ConversationItem }
  | { readonly key: string; readonly delisted: ConversationRef }

interface Listed {
  readonly system: ConversationItem | undefined
  readonly items: readonly ConversationItem[]
  readonly delisted: readonly ConversationRef[]
  readonly hasMore: boolean
}

const isSystem = ({ kind }: ConversationItem) => kind === 'system'

/**
 * The kind is part of the key, so items of different kinds may share an id without their rows
 * clashing.
 */
const keyOf = ({ kind, id }: ConversationItem) => `${kind}:${id}`

const toEntry = (one: MergedConversation<ConversationItem>): ListEntry =>
  'delisted' in one
    ? { key: `delisted_${one.delisted.agentId}`, delisted: one.delisted }
    : { key: keyOf(one.conversation), item: one.conversation }

const merge = (
  conversations: readonly ConversationItem[],
  delisted: readonly ConversationRef[],
  hasMore: boolean,
  isLeading: (item: ConversationItem) => boolean,
) =>
  mergeDelistedByTime({
    conversations,
    delisted,
    hasMore,
    isLeading,
    idOf: ({ id }) => id,
    timeOf: ({ activeAt }) => activeAt,
  }).map(toEntry)

/** Pinned conversations come first, then all others by time. */
export function arrangeEntries({ system, items, delisted, hasMore }: Listed): ListEntry[] {
  const pinned = items.filter((item) => item.pinned)
  // `merge` is not given the pinned items, so a delisted chat with the id of a pinned one has to
  // be dropped here, or it would be listed a second time.
  const taken = new Set(pinned.map(({ id }) => id))
  const rest = [...(system ? [system] : []), ...items.filter((item) => !item.pinned)]
  const others = merge(
    rest,
    delisted.filter(({ agentId }) => !taken.has(agentId)),
    hasMore,
    isSystem,
  )
  return [
    ...(pinned.length > 0 ? [{ key: 'pinned', label: '置顶' }] : []),
    ...pinned.map((item) => ({ key: keyOf(item), item })),
    ...(others.length > 0 ? [{ key: 'others', label: pinned.length > 0 ? '其他消息' : '全部消息' }] : []),
    ...others,
  ]
}

/** Finds conversations. Pinned ones and the system message come first, then all others by time. */
export function findEntries({ system, items, delisted }: Listed, query: string): ListEntry[] {
  const all = [...(system ? [system] : []), ...items]
  // Built from all items, not just the matching ones. Otherwise a delisted chat could turn up in
  // the results because its listed conversation failed to match.
  const known = new Set(items.map(({ id }) => id))
  return merge(
    all.filter((item) => matchesQuery(item, query)),
    delisted.filter((chat) => !known.has(chat.agentId) && delistedMatchesQuery(chat, query)),
    false,
    (item) => item.pinned || isSystem(item),
  )
}
