/*
 * Picks the row for each entry: a heading, a delisted chat, a system row or an ordinary
 * conversation. The caller owns the scroll element and the place object; row sizes are written
 * into that object when scrolling ends and read back on the next mount.
 */
import { type RefObject, useRef } from 'react'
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
  /**
   * Measured row sizes, used again only if the list still has the same count; otherwise rows start
   * from the estimate of 72 pixels.
   */
  sizes?: CacheSnapshot
  count?: number
}

interface EntryListProps {
  list: ConversationList
  entries: readonly ListEntry[]
  scrollRef: RefObject<HTMLDivElement | null>
  place?: ListPlace
}

/** Draws only what is near: some people have talked to a thousand agents. */
export function EntryList({ list, entries, scrollRef, place }: EntryListProps) {
  const closing = useHolder(list.closing)
  const remember = useRef<VirtualizerHandle>(null)
  // Labels have neither field, so they never count as closing.
  const isClosing = (entry: ListEntry) =>
    ('item' in entry && closing.has(entry.item.id)) || ('delisted' in entry && closing.has(entry.delisted.modelId))
  return (
    <Virtualizer
      ref={remember}
      scrollRef={scrollRef}
      data={entries}
      itemSize={72}
      bufferSize={300}
      cache={place?.count === entries.length ? place.sizes : undefined}
      onScrollEnd={() => {
        // Writes into the caller's object instead of replacing it, so the caller must keep that
        // object for the next mount. The top field is not set here.
        if (place) Object.assign(place, { sizes: remember.current?.cache, count: entries.length })
      }}
    >
      {(entry) => (
        <div key={entry.key} className={styles.entry} data-closing={isClosing(entry) ? '' : undefined}>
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
