/*
 * Puts together the messages tab: header, notice tiles, and either the conversations or the search
 * results. When it mounts, it renews the list after the first paint, then watches the unread
 * counts and renews again when one of them grows. The scroll position is held in one `place`
 * object that outlives the component, and it also decides whether the pages after the first need
 * renewing.
 */
import { useEffect, useRef } from 'react'
import { afterPaint } from '@/core/afterPaint'
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageMemory } from '@/core/router'
import { noticeCounts } from '@/features/notices/systemNotices'
import { CrossFade } from '@/ui/CrossFade'
import type { RowsPlace } from '@/ui/RowList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { useSteps } from '@/ui/useSteps'
import { ConversationListView } from './ConversationListView'
import { ConversationSearchResults } from './ConversationSearchResults'
import { conversationList as list } from './conversationList'
import { MessageCentreTiles } from './MessageCentreTiles'
import { MessagesHeader } from './MessagesHeader'
import styles from './MessagesTab.module.css'

/** The approximate height of the first page of conversations. */
const FIRST_PAGE_HEIGHT = 800

/**
 * May run on every scroll event, because `renewRest` returns at once unless a `renew` has left
 * more than one page of rows to update.
 */
const renewWhatIsSeen = ({ top }: RowsPlace) => {
  if (top > FIRST_PAGE_HEIGHT) void list.renewRest()
}

const makePlace = (): RowsPlace => ({ top: 0, heights: new Map() })

/**
 * Compares chat by chat, and a chat that wasn't known counts as 0. Going from 2 to 3 is new, going
 * from 3 to 0 because the chat was read isn't.
 */
const hasNewMessages = (now: ReadonlyMap<string, number>, before: ReadonlyMap<string, number>) =>
  [...now].some(([agentId, count]) => count > (before.get(agentId) ?? 0))

/**
 * The tab keeps its scroll position and its search while the user is elsewhere, and is updated when it is shown again.
 */
export default function MessagesTab() {
  const place = usePageMemory(makePlace)
  const scroller = useRef<HTMLDivElement>(null)
  const results = useRef<HTMLDivElement>(null)
  const isSearching = useHolder(list.search, ({ isOn }) => isOn)
  const showsList = useSteps(2) === 2
  // Going back closes an open search first and returns false to stay on the page. Without a search
  // it returns true.
  useBackGuard(() => {
    if (isSearching) list.toggleSearch()
    return !isSearching
  })

  // `renewWhatIsSeen` has to follow the end of `renew`, which is what notes that older rows are
  // waiting. It covers a user who returns to a position far down and doesn't scroll.
  useEffect(() => {
    // its requests would delay the first frame
    const stopRenewal = afterPaint(() => void list.renew().then(() => renewWhatIsSeen(place)))
    let known = noticeCounts.state.get().chatUnread
    const stopWatching = noticeCounts.state.watch(({ chatUnread }) => {
      // a new message has arrived
      if (hasNewMessages(chatUnread, known)) void list.renew()
      // Moves on after every change, also when a count falls. Otherwise a chat that went from 3 to
      // 0 and then to 1 wouldn't be noticed.
      known = chatUnread
    })
    return () => {
      stopRenewal()
      stopWatching()
    }
  }, [place])

  // Listens in the capture phase because scroll events of the inner areas don't bubble up to this
  // element.
  return (
    <div className={styles.tab} onScrollCapture={() => renewWhatIsSeen(place)}>
      <MessagesHeader list={list} />
      {!isSearching && <MessageCentreTiles />}
      <CrossFade name={isSearching ? 'search' : 'main'} ms={250}>
        {isSearching ? (
          <ScrollArea scrollRef={results}>
            <ConversationSearchResults list={list} scrollRef={results} />
          </ScrollArea>
        ) : (
          <ScrollArea scrollRef={scroller} place={place} onRefresh={list.refresh} testId="conversations">
            {showsList && <ConversationListView list={list} scrollRef={scroller} place={place} />}
          </ScrollArea>
        )}
      </CrossFade>
    </div>
  )
}
