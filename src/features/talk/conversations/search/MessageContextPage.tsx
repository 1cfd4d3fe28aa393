/*
 * Loads the messages around a search hit and scrolls to that hit. The outer component owns the
 * request and chooses between lines, error and spinner. `ContextLines` is mounted only once
 * entries are there, so its scroll effect finds the rows already in place.
 */
import { useLayoutEffect, useRef } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { asyncHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { PhoneThemeScope } from '@/ui/look'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { RecordMessage, RecordNote } from '../records/RecordMessage'
import type { ChatHistoryEntry, ChatHistorySource } from './chatHistory'
import { MarkedText } from './MarkedText'
import styles from './MessageContextPage.module.css'
import { splitAtHits } from './markedText'

interface MessageContextPageProps {
  source: ChatHistorySource
  hit: ChatHistoryEntry
  query: string
}

/** Shows the messages around a search result. */
export default function MessageContextPage({ source, hit, query }: MessageContextPageProps) {
  // The first load starts together with the holder. The retry button refreshes this same holder,
  // so its result arrives through the same `useLoaded` call.
  const context = usePageHolder(() => {
    const context = asyncHolder(() => source.loadEntryContext(hit.id))
    void context.refresh()
    return context
  })
  const { value: entries, error } = useLoaded(context)
  const page = (
    <PageFrame title="聊天记录" fixed>
      {entries ? (
        // if the service returns nothing, show at least the message itself
        <ContextLines entries={entries.length > 0 ? entries : [hit]} hit={hit} query={query} />
      ) : error ? (
        <LoadErrorView
          title={apiErrorTextOr(error, '上下文加载失败')}
          retryLabel="重试"
          onRetry={() => void context.refresh()}
        />
      ) : (
        <LoadingView />
      )}
    </PageFrame>
  )
  return source.isMicroChat ? <PhoneThemeScope>{page}</PhoneThemeScope> : page
}

interface ContextLinesProps {
  entries: readonly ChatHistoryEntry[]
  hit: ChatHistoryEntry
  query: string
}

function ContextLines({ entries, hit, query }: ContextLinesProps) {
  const box = useRef<HTMLDivElement>(null)
  const found = useRef<HTMLDivElement>(null)
  // Runs once, after the first layout, so later renders don't pull the user back to the hit. If no
  // entry has the id of the hit, `found` stays null and the page doesn't scroll.
  useLayoutEffect(() => {
    const [room, line] = [box.current, found.current]
    if (!room || !line) return
    // if the message is longer than the page, scroll to the match in it
    const target = (line.offsetHeight > room.clientHeight && line.querySelector('mark')) || line
    const { top, height } = target.getBoundingClientRect()
    // Leaves 40% of the free height above the target. With a room 600 high at top 100 and a target
    // 100 high at top 900, `way` is 900 - 100 - 500 * 0.4 = 600, so the target ends up 200 below
    // the room's upper edge.
    const way = top - room.getBoundingClientRect().top - (room.clientHeight - height) * 0.4
    room.scrollTo({ top: room.scrollTop + way, behavior: 'smooth' })
  }, [])
  return (
    <div ref={box} className={styles.lines}>
      {entries.map((entry) => {
        // Compares ids, not objects, because the context comes from a request of its own and its
        // entries are new objects.
        const isHit = entry.id === hit.id
        return (
          <div key={entry.id} ref={isHit ? found : undefined}>
            {entry.special ? (
              <RecordNote text={entry.text} />
            ) : (
              <RecordMessage speaker={entry.speaker} time={entry.time} isMine={!entry.aiGenerated} isFound={isHit}>
                {isHit ? <MarkedText pieces={splitAtHits(entry.text, query)} /> : entry.text}
              </RecordMessage>
            )}
          </div>
        )
      })}
    </div>
  )
}
