/*
 * Shows the story tab: a search field, the entry to played stories and the paged grid. The search
 * text and the loaded stories live in the `StoryList` passed in, not in these components, so
 * typing, submitting and clearing all go through its methods. Mounting resumes the list and
 * unmounting pauses it.
 */
import { useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { roundedFieldBorder } from '@/ui/form/roundedFieldBorder'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { EmptyStateView } from '@/ui/states'
import styles from './StoryBrowser.module.css'
import { StoryCard } from './StoryCard'
import { StoryHistoryEntry } from './StoryHistoryEntry'
import type { StoryList } from './storyList'

const border = roundedFieldBorder(999)

/** The published stories, with a search that runs while the user types. */
export function StoryBrowser({ list }: { list: StoryList }) {
  const searchText = useHolder(list.searchText)
  // `list.pause` is returned as the cleanup, so a change of `list` pauses the old one before the
  // new one resumes. React calls it without an object, so it must not rely on `this`.
  useEffect(() => {
    list.resume()
    return list.pause
  }, [list])
  // the user may have played a story meanwhile
  useEffect(() => {
    // Skipped while the list is empty, as there is nothing shown yet that could be outdated.
    if (list.state.get().items.length > 0) void list.renew({ whole: true, quietly: true })
  }, [list])
  // loads the code of the story page in advance
  useEffect(() => router.prepare('/stories/:storyId'), [])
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
          wholeWords
        />
        {searchText && (
          <Tappable className={styles.clear} onTap={() => void list.search('')}>
            <Icon name="close" size={16} />
            清空
          </Tappable>
        )}
      </div>
      <div className={styles.history}>
        <StoryHistoryEntry />
      </div>
      <Stories list={list} />
    </div>
  )
}

function Stories({ list }: { list: StoryList }) {
  // Subscribes only to the loading flag. While it is set, the stories already shown stay in place
  // and are marked with `data-outdated`; `undefined` instead of false leaves the attribute out.
  const isReloading = useHolder(list.state, ({ loading }) => loading)
  return (
    <PagedList
      list={list}
      empty={<EmptyStateView icon="auto_stories_outlined" title="暂时没有匹配的故事" />}
      end="已经看到最后了"
    >
      {(stories) => (
        <div className={styles.stories} data-outdated={isReloading || undefined}>
          {stories.map((story) => (
            <StoryCard key={story.storyId} story={story} />
          ))}
        </div>
      )}
    </PagedList>
  )
}
