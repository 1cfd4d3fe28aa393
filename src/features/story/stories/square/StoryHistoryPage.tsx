import { useEffect, useRef } from 'react'
import { encodePathSegment } from '@/core/api'
import { pagedHolder } from '@/core/pagedHolder'
import { router, useIsCurrent, usePageHolder } from '@/core/router'
import { StoryCover } from '@/shared/stories'
import { IconButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { formatAge, formatMonthDay } from '@/ui/text/times'
import type { PlayedStory } from '../records/storySave'
import { fetchPlayedStories } from './api'
import styles from './StoryHistoryPage.module.css'

const historyMetaLine = ({ saveName, chapter, saveCount }: PlayedStory): string =>
  [saveName.trim(), chapter.trim(), saveCount > 1 && `${saveCount} 个存档`].filter(Boolean).join(' · ')

function HistorySaveCard({ story }: { story: PlayedStory }) {
  const { conversationId, title, coverUrl, backgroundUrl, lastMessage, introduction, turnNo, updatedAt } = story
  const meta = historyMetaLine(story)
  return (
    <Tappable
      className={styles.card}
      onTap={() => void router.push(`/stories/chat/${encodePathSegment(conversationId)}`)}
      testId={`story-history-${conversationId}`}
    >
      <span className={styles.cover}>
        <StoryCover src={coverUrl || backgroundUrl} />
      </span>
      <span className={styles.words}>
        <strong>{title}</strong>
        {meta && (
          <span className={styles.meta} data-testid={`story-history-save-${conversationId}`}>
            {meta}
          </span>
        )}
        <span className={styles.last}>{lastMessage.trim() || introduction}</span>
        <span className={styles.facts}>
          <Icon name="chat_bubble_outline" size={13} />
          {turnNo <= 0 ? '刚刚开始' : `已进行 ${turnNo} 轮`}
          <span>{updatedAt && formatAge(updatedAt, { days: 7, date: formatMonthDay, space: ' ' })}</span>
          {story.storyUpdated && <b>有更新</b>}
        </span>
      </span>
      <Icon name="chevron_right" size={20} />
    </Tappable>
  )
}

const createHistory = () => pagedHolder({ load: fetchPlayedStories, keyOf: (story) => story.conversationId })

/** "最近游玩": the saves that the user has played lately. */
export default function StoryHistoryPage() {
  const list = usePageHolder(createHistory)
  const isCurrent = useIsCurrent()
  const wasLeft = useRef(false)
  // after playing, the list has changed
  useEffect(() => {
    if (isCurrent && wasLeft.current) void list.renew()
    wasLeft.current = !isCurrent
  }, [isCurrent, list])
  return (
    <PageFrame
      title="最近游玩"
      onRefresh={list.refresh}
      actions={<IconButton icon="refresh" label="刷新记录" onTap={() => void list.refresh()} />}
      testId="story-history"
    >
      <PagedList
        list={list}
        end="已经看到最后了"
        empty={<EmptyStateView icon="auto_stories" title="还没有游玩记录" message="进入一个故事后，它会出现在这里" />}
      >
        {(stories) => (
          <div className={styles.list}>
            {stories.map((story) => (
              <HistorySaveCard key={story.conversationId} story={story} />
            ))}
          </div>
        )}
      </PagedList>
    </PageFrame>
  )
}
