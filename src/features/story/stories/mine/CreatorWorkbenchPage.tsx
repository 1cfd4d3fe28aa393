/*
 * Shows the author's stories under status tabs and leads to the editor. One paged list, kept for
 * the page, feeds the header, the tabs and the cards, and the cards change stories through that
 * same list. Tabs only filter what is already loaded, so switching needs no separate list. After a
 * visit to the editor or a change of tab the list is renewed, because a status may have changed in
 * between.
 */
import { useRef, useState } from 'react'
import { encodePathSegment } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { isDraftLike, type StorySummary } from '@/shared/stories'
import { GradientActionButton, IconButton, PrimaryButton, SecondaryButton, TextButton } from '@/ui/buttons'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { confirmInDialog } from '@/ui/sheets'
import { EmptyStateView } from '@/ui/states'
import { TabStrip } from '@/ui/TabStrip'
import { createOwnStories, readWorkbenchTab, WORKBENCH_TABS, type WorkbenchTab } from './ownStories'
import { WorkbenchHeader } from './WorkbenchHeader'
import { WorkbenchStoryCard } from './WorkbenchStoryCard'
import styles from './workbench.module.css'

/**
 * Chooses the warning by what would be lost. A draft with 0 plays only warns that it can't be
 * restored; a draft with 3 plays gets the same text as a published story, about players' saves
 * that can't go on.
 */
const confirmDelete = ({ title, status, playCount }: StorySummary) =>
  confirmInDialog({
    title: '删除故事',
    // a story that was taken down is a draft, too, but still has players
    message:
      isDraftLike(status) && playCount === 0
        ? `确定删除草稿《${title}》吗？删除后无法恢复。`
        : `确定删除《${title}》吗？已有用户存档将无法继续推进。`,
    yes: '删除',
    destructive: true,
  })

/** Lists the user's own stories, with buttons to edit, publish and delete them. */
export default function CreatorWorkbenchPage({ initialTab }: { initialTab: string }) {
  // The list asks through `confirmDelete` itself, so a card can call `remove` without its own
  // dialog.
  const list = usePageHolder(() => createOwnStories(confirmDelete))
  const { items, loading, error, hasMore } = useHolder(list.state)
  // `initialTab` is only read on the first render. A later change of the prop doesn't move the
  // user to another tab.
  const [tab, setTab] = useState(() => readWorkbenchTab(initialTab))
  const scroller = useRef<HTMLDivElement>(null)
  const selectWorkbenchTab = (next: WorkbenchTab) => {
    // Tapping the current tab neither scrolls to the top nor loads again.
    if (next === tab) return
    setTab(next)
    scroller.current?.scrollTo({ top: 0 })
    // the review may have ended meanwhile
    void list.renew({ quietly: true })
  }
  // Without an id the editor opens for a new story. The list is renewed once the push has settled,
  // not before, or it would miss what the author saved.
  const edit = async (storyId?: string) => {
    await router.push(storyId ? `/stories/editor/${encodePathSegment(storyId)}` : '/stories/editor')
    await list.renew()
  }
  const isInTab = WORKBENCH_TABS.find(({ value }) => value === tab)?.has
  // This filters loaded stories only. A tab may have no match yet while more pages remain, which
  // is why the empty state below also requires `!hasMore`.
  const stories = items.filter(({ status }) => isInTab?.(status))
  // Used twice: when the list has no stories, and when it has some but none for this tab.
  const empty = (
    <WorkbenchEmptyState tab={tab} onCreate={() => void edit()} onShowAll={() => selectWorkbenchTab('ALL')} />
  )
  // The header and tabs stay hidden during a first load or after a failed one, since their counts
  // would wrongly read as zero. Once there are items, they remain through later loads and errors.
  return (
    <PageFrame
      title="我的故事"
      onRefresh={list.refresh}
      scrollRef={scroller}
      actions={
        <>
          <TextButton label="草稿箱" onTap={() => selectWorkbenchTab('DRAFT')} />
          <IconButton icon="add" label="创建故事" onTap={() => void edit()} />
        </>
      }
      testId="own-stories"
    >
      <div className={styles.page}>
        {(items.length > 0 || (!loading && !error)) && (
          <>
            <WorkbenchHeader stories={items} hasMore={hasMore} onCreate={() => void edit()} />
            <div className={styles.tabs}>
              <TabStrip tabs={WORKBENCH_TABS} value={tab} onChange={selectWorkbenchTab} look="pill" label="故事状态" />
            </div>
          </>
        )}
        <PagedList list={list} empty={empty} end={stories.length > 0 ? undefined : null}>
          {() => (
            <>
              {stories.map((story) => (
                <WorkbenchStoryCard
                  key={story.storyId}
                  story={story}
                  list={list}
                  onEdit={() => void edit(story.storyId)}
                />
              ))}
              {stories.length === 0 && !hasMore && empty}
            </>
          )}
        </PagedList>
        {stories.length > 0 && (
          <div className={styles.create}>
            <GradientActionButton label="创建故事" icon="add" width="auto" height={46} onTap={() => void edit()} />
          </div>
        )}
      </div>
    </PageFrame>
  )
}

interface WorkbenchEmptyStateProps {
  tab: WorkbenchTab
  onCreate: () => void
  onShowAll: () => void
}

/**
 * Needs an entry for each value of `WorkbenchTab`, because the tab is used directly as the key.
 */
const EMPTY = {
  ALL: { icon: 'photo_library', title: '还没有已发布的故事', message: '完成故事内容后即可发布' },
  DRAFT: { icon: 'edit_note', title: '还没有保存的草稿', message: '从一个新故事开始创作吧' },
  REVIEW: { icon: 'photo_library', title: '没有审核中的故事', message: '发布的故事会先在这里等待审核' },
  PUBLISHED: { icon: 'photo_library', title: '还没有已发布的故事', message: '完成故事内容后即可发布' },
} as const

/**
 * Drafts offer both buttons, the full list only creation, and the other two tabs only the way back
 * to all stories.
 */
function WorkbenchEmptyState({ tab, onCreate, onShowAll }: WorkbenchEmptyStateProps) {
  return (
    <EmptyStateView {...EMPTY[tab]}>
      <div className={styles.choices}>
        {(tab === 'DRAFT' || tab === 'ALL') && <PrimaryButton label="创建故事" height={44} onTap={onCreate} />}
        {tab !== 'ALL' && <SecondaryButton label="查看全部" height={44} onTap={onShowAll} />}
      </div>
    </EmptyStateView>
  )
}
