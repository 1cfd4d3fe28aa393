/*
 * Turns the mixed entries of the messages tab into rows, choosing the component by the shape of
 * the entry: a heading has `label`, a chat with a delisted agent has `delisted`, and the others
 * have `item`. The wrapper around each row also carries the state of a running deletion, which
 * comes from the list's `deleting` map.
 */
import type { RefObject } from 'react'
import { useHolder } from '@/core/holders'
import { RowList, type RowsPlace } from '@/ui/RowList'
import { ConversationRow, SystemRow } from './ConversationRow'
import type { ConversationList } from './conversationList'
import { DelistedConversationRow } from './DelistedConversationRow'
import styles from './EntryList.module.css'
import type { ListEntry } from './listEntries'

interface EntryListProps {
  list: ConversationList
  entries: readonly ListEntry[]
  scrollRef: RefObject<HTMLDivElement | null>
  place?: RowsPlace
}

const keyOf = ({ key }: ListEntry) => key

/** Only draws the rows near the screen, because some users have a thousand conversations. */
export function EntryList({ list, entries, scrollRef, place }: EntryListProps) {
  const deleting = useHolder(list.deleting)
  // Looks up the id under which the list marked the row: `item.id` for conversations, `agentId`
  // for delisted chats. Headings can't be deleted and get undefined. Any other result makes the
  // row inert, first with 'asked' and then with 'closing', until the list removes the mark.
  const deletionOf = (entry: ListEntry) =>
    'label' in entry ? undefined : deleting.get('item' in entry ? entry.item.id : entry.delisted.agentId)
  return (
    <RowList rows={entries} keyOf={keyOf} rowHeight={72} scrollRef={scrollRef} place={place}>
      {(entry) => (
        <div className={styles.entry} data-deletion={deletionOf(entry)} inert={deletionOf(entry) !== undefined}>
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
    </RowList>
  )
}
