import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { type CacheSnapshot, Virtualizer, type VirtualizerHandle } from 'virtua'
import { useHolder } from '@/core/holders'
import { ConversationRow, SystemRow } from './ConversationRow'
import type { ConversationList } from './conversationList'
import { DelistedConversationRow } from './DelistedConversationRow'
import styles from './EntryList.module.css'
import type { ListEntry } from './listEntries'

/** How the list was left, for whoever comes back to the tab. */
export interface ListPlace {
  top: number
  sizes?: CacheSnapshot
  count?: number
  /** of all rows together */
  height?: number
}

const ROW_HEIGHT = 72

interface EntryListProps {
  list: ConversationList
  entries: readonly ListEntry[]
  scrollRef: RefObject<HTMLDivElement | null>
  place?: ListPlace
}

/** Draws only what is near: some people have talked to a thousand agents. */
export function EntryList({ list, entries, scrollRef, place }: EntryListProps) {
  const deleting = useHolder(list.deleting)
  const remember = useRef<VirtualizerHandle>(null)
  // The room is scrolled to its place first: otherwise the rows at the top would be drawn, for nothing.
  const [isPlaced, setPlaced] = useState(!place?.top)
  useLayoutEffect(() => setPlaced(true), [])
  if (!isPlaced) return <div style={{ height: place?.height ?? entries.length * ROW_HEIGHT }} />

  const deletionOf = (entry: ListEntry) =>
    'label' in entry ? undefined : deleting.get('item' in entry ? entry.item.id : entry.delisted.agentId)
  return (
    <Virtualizer
      ref={remember}
      scrollRef={scrollRef}
      data={entries}
      itemSize={ROW_HEIGHT}
      bufferSize={300}
      cache={place?.count === entries.length ? place.sizes : undefined}
      onScrollEnd={() => {
        const { cache: sizes, scrollSize: height } = remember.current ?? {}
        if (place) Object.assign(place, { sizes, height, count: entries.length })
      }}
    >
      {(entry) => (
        <div
          key={entry.key}
          className={styles.entry}
          data-deletion={deletionOf(entry)}
          inert={deletionOf(entry) !== undefined}
        >
          {'label' in entry ? (
            <h2 className={styles.label}>{entry.label}</h2>
          ) : 'delisted' in entry ? (
            <DelistedConversationRow chat={entry.delisted} list={list} />
          ) : entry.item.kind === 'system' ? (
            <SystemRow item={entry.item} list={list} />
          ) : (
            <ConversationRow item={entry.item} list={list} />
          )}
        </div>
      )}
    </Virtualizer>
  )
}
