/*
 * Draws the search page of one chat on top of the state from `createChatSearch`. Typing goes to
 * `search.type`, which searches after a pause, while the enter key and the retry button call
 * `search.search` at once. The body shows one of five views, chosen from that state, and tapping a
 * result pushes the page with the messages around it.
 */
import { useHolder } from '@/core/holders'
import { lazyScreen, router, usePageHolder } from '@/core/router'
import { formatExportTime } from '@/shared/chatRecords'
import { IconButton, Tappable } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { PhoneThemeScope } from '@/ui/look'
import { PageRoom } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import styles from './ChatSearchPage.module.css'
import type { ChatHistoryEntry, ChatHistorySource } from './chatHistory'
import { createChatSearch } from './chatSearch'
import { MarkedText } from './MarkedText'
import { markedExcerpt } from './markedText'

/**
 * Loaded separately, since it is needed only after a tap on a result.
 */
const MessageContextPage = lazyScreen(() => import('./MessageContextPage'))

/** The service returns at most this many results. */
const MOST_RESULTS = 100

/** Searches the messages of one chat. */
export default function ChatSearchPage({ source }: { source: ChatHistorySource }) {
  const search = usePageHolder((page) => createChatSearch(page, source))
  // `text` is what the field holds now, `lastQuery` is what the results belong to. Marking and the
  // empty message use `lastQuery`, because `text` may already be ahead of the results.
  const { text, results, searching, lastQuery, errorText } = useHolder(search.state)

  // The order of the checks matters. A first search that fails leaves `lastQuery` empty, so the
  // error has to be tested before it, or the user would see the prompt to type instead of the
  // error and its retry button.
  const drawBody = () => {
    if (searching) return <LoadingView />
    if (errorText) return <LoadErrorView title={errorText} retryLabel="重试" onRetry={() => void search.search()} />
    if (!lastQuery) return <EmptyStateView icon="search" title="输入关键词，搜索正在聊的这段对话" />
    if (results.length === 0) return <EmptyStateView icon="search_off" title={`没有找到「${lastQuery}」`} />
    return (
      <ul className={styles.results}>
        <li className={styles.summary}>
          找到 {results.length} 条{results.length >= MOST_RESULTS && '（只显示最近 100 条）'}
        </li>
        {results.map((entry) => (
          <SearchHit key={entry.id} entry={entry} query={lastQuery} source={source} />
        ))}
      </ul>
    )
  }
  const page = (
    <PageRoom>
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <div className={styles.field}>
          <Icon name="search" size={18} color="var(--text-dim)" />
          <TextInput
            value={text}
            onChange={search.type}
            hint={`搜索和「${source.name}」的聊天记录`}
            label="搜索聊天记录"
            enterKeyHint="search"
            wholeWords
            autoFocus
            onSubmit={() => void search.search()}
            className={styles.input}
            testId="chat-search-input"
          />
          {text && <IconButton icon="close" size={18} label="清空" onTap={() => void search.clear()} />}
        </div>
      </header>
      <main className={styles.body}>{drawBody()}</main>
    </PageRoom>
  )
  return source.isMicroChat ? <PhoneThemeScope>{page}</PhoneThemeScope> : page
}

interface SearchHitProps {
  entry: ChatHistoryEntry
  query: string
  source: ChatHistorySource
}

/**
 * Hands over the whole entry, not just its id, so that the next page has a message to show even if
 * no context comes back.
 */
const SearchHit = ({ entry, query, source }: SearchHitProps) => (
  <li>
    <Tappable
      className={styles.hit}
      testId={`chat-search-hit-${entry.id}`}
      onTap={() => void router.pushPage(<MessageContextPage source={source} hit={entry} query={query} />)}
    >
      <span className={styles.head}>
        <strong>{entry.speaker}</strong>
        <time>{formatExportTime(entry.time)}</time>
      </span>
      <span className={styles.excerpt}>
        <MarkedText pieces={markedExcerpt(entry.text, query)} />
      </span>
    </Tappable>
  </li>
)
