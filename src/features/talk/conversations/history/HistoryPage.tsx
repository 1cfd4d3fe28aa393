/*
 * Shows the agents of the user's history as a grid of cards that is loaded page by page. A paged
 * holder fetches the entries, `PagedList` chooses between the cards, the empty state and the error
 * view, and pulling in `onRefresh` reloads the same holder. Tapping a card opens the agent's page
 * by its id.
 */
import { apiErrorTextOr } from '@/core/api'
import { pagedHolder } from '@/core/pagedHolder'
import { router, usePageHolder } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import { formatAge } from '@/ui/text/times'
import { fetchHistoryPage } from '../api'
import styles from './HistoryPage.module.css'
import type { HistoryEntry } from './historyEntry'

/** All agents that the user has ever talked to. */
export default function HistoryPage() {
  // `agentId` identifies an entry both here and as React's key below, so it must be unique within
  // the list.
  const list = usePageHolder(() => pagedHolder({ load: fetchHistoryPage, keyOf: ({ agentId }) => agentId }))
  return (
    <PageFrame title="历史记录" onRefresh={list.refresh}>
      <PagedList
        list={list}
        empty={<EmptyStateView icon="history" title="暂无历史记录" message="快去开始一段新的对话吧" />}
        failed={(error, retry) => <LoadErrorView message={apiErrorTextOr(error, '请稍后重试')} onRetry={retry} />}
        end="已经到底了"
      >
        {(entries) => (
          <ul className={styles.grid}>
            {entries.map((entry) => (
              <HistoryCard key={entry.agentId} entry={entry} />
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}

/**
 * One element serves all cards, which works because React elements are immutable. It takes the
 * picture's place if that can't be shown.
 */
const plainPicture = (
  <span className={styles.plain}>
    <Icon name="image" size={32} />
  </span>
)

/**
 * `HistoryPage` and this card use constants that are defined further down. That works because they
 * are read during rendering, after the module has been evaluated.
 */
const HistoryCard = ({ entry }: { entry: HistoryEntry }) => (
  <li className={styles.card}>
    <Tappable className={styles.open} onTap={() => void router.push('/modelInfo', entry.agentId)}>
      <CachedImageView src={entry.avatarUrl} variant="medium" className={styles.picture} errorView={plainPicture} />
      <span className={styles.time}>{formatAge(entry.time, { days: 30, date: monthAndDay })}</span>
      <span className={styles.words}>
        <strong className={styles.name}>{entry.name}</strong>
        <span className={styles.count}>
          <Icon name="link" size={14} />
          <span>{formatCompactCount(entry.connectCount)} 次连接</span>
          <span className={styles.arrow}>
            <Icon name="arrow_forward" size={14} />
          </span>
        </span>
      </span>
    </Tappable>
  </li>
)

/**
 * `getMonth` counts from 0, hence the 1: 5 March gives `3/5`, without a year or leading zeros.
 */
const monthAndDay = (time: Date) => `${time.getMonth() + 1}/${time.getDate()}`
