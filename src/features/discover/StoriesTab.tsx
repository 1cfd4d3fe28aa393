import { useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { StoryCard, StoryHistoryEntry, type StoryList } from '@/shared/stories'
import { Tappable } from '@/ui/buttons'
import { roundedFieldBorder } from '@/ui/form/roundedFieldBorder'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { ListFooter } from '@/ui/ListStates'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { LoadingView } from '@/ui/states'
import grid from './grid.module.css'
import { StatusMessageView } from './StatusMessageView'
import styles from './StoriesTab.module.css'

const border = roundedFieldBorder(999)

/** Published stories with a search that follows the typing. */
export function StoriesTab({ list }: { list: StoryList }) {
  const searchText = useHolder(list.state, (state) => state.searchText)
  useEffect(() => {
    list.loadOnce()
    list.resume()
    return list.pause
  }, [list])
  return (
    <div className={styles.tab}>
      <div className={`${styles.search} ${border.className}`} style={border.style}>
        <Icon name="search" size={20} />
        <TextInput
          value={searchText}
          onChange={list.type}
          onSubmit={() => void list.search()}
          hint="搜索故事、介绍或作者"
          label="搜索故事、介绍或作者"
          enterKeyHint="search"
        />
        {searchText && (
          <Tappable className={styles.clear} onTap={() => void list.search('')}>
            <Icon name="close" size={16} />
            清空
          </Tappable>
        )}
      </div>
      <StoryHistoryEntry />
      <Stories list={list} />
    </div>
  )
}

function Stories({ list }: { list: StoryList }) {
  const { stories, loading, loadingMore, hasMore, errorText, isOutdated } = useHolder(list.state)
  const reload = () => void list.reload()
  if (stories.length === 0) {
    if (loading) return <LoadingView />
    if (errorText)
      return <StatusMessageView icon="error_outline" message={errorText} action={{ label: '重试', onTap: reload }} />
    return <StatusMessageView icon="auto_stories_outlined" message="暂时没有匹配的故事" />
  }
  return (
    <>
      {isOutdated && !loading && <RefreshFailedBanner onRetry={reload} />}
      <div className={`${grid.cards} ${styles.stories}`} data-outdated={loading || undefined}>
        {stories.map((story) => (
          <StoryCard key={story.storyId} story={story} />
        ))}
      </div>
      <ListFooter
        rows={stories}
        loadingMore={loadingMore}
        hasMore={hasMore}
        end="已经看到最后了"
        failed={errorText !== undefined && !isOutdated}
        onMore={() => void list.loadMore()}
      />
    </>
  )
}
