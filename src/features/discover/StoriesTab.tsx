/*
 * Shows published stories with a search field, a history entry and a paged grid. The list passed
 * in owns the search text, the rows and the loading, so typing, submitting and clearing all call
 * it, and the view follows through its holders. Because the list comes from outside, it can
 * outlast this component.
 */
import { useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { StoryCard, StoryHistoryEntry, type StoryList } from '@/shared/stories'
import { Tappable } from '@/ui/buttons'
import { roundedFieldBorder } from '@/ui/form/roundedFieldBorder'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import grid from './grid.module.css'
import { StatusMessageView } from './StatusMessageView'
import styles from './StoriesTab.module.css'

/**
 * Made once for the module, since the border is the same on each render.
 */
const border = roundedFieldBorder(999)

/** Published stories with a search that follows the typing. */
export function StoriesTab({ list }: { list: StoryList }) {
  const searchText = useHolder(list.searchText)
  // The list is resumed when the tab appears and paused when it goes away or another list is
  // passed in. The functions pause and type are handed over without their object, so they must
  // work without this.
  useEffect(() => {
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
      <div className={styles.history}>
        <StoryHistoryEntry />
      </div>
      <Stories list={list} />
    </div>
  )
}

function Stories({ list }: { list: StoryList }) {
  // Reads just the loading flag, to mark the rows that are still shown as outdated; PagedList gets
  // the list itself and passes the stories on.
  const isReloading = useHolder(list.state, ({ loading }) => loading)
  return (
    <PagedList
      list={list}
      empty={<StatusMessageView icon="auto_stories_outlined" message="暂时没有匹配的故事" />}
      end="已经看到最后了"
    >
      {(stories) => (
        <div className={`${grid.cards} ${styles.stories}`} data-outdated={isReloading || undefined}>
          {stories.map((story) => (
            <StoryCard key={story.storyId} story={story} />
          ))}
        </div>
      )}
    </PagedList>
  )
}
