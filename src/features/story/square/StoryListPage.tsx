/*
 * Shows the story browser in a page frame, with one list behind both: the frame refreshes the list
 * that `StoryBrowser` draws. The two actions only push routes; the drafts button preselects its
 * tab through the `tab=DRAFT` query.
 */
import { router, usePageHolder } from '@/core/router'
import { createStoryList, StoryBrowser } from '@/shared/stories'
import { IconButton, TextButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'

/** All published stories, and the ways to one's own. */
export default function StoryListPage() {
  const list = usePageHolder(() => createStoryList())
  return (
    <PageFrame
      title="故事模式"
      onRefresh={list.refresh}
      actions={
        <>
          <TextButton label="草稿箱" onTap={() => void router.push('/stories/mine?tab=DRAFT')} testId="story-drafts" />
          <IconButton
            icon="add"
            label="创建故事"
            onTap={() => void router.push('/stories/editor')}
            testId="story-create"
          />
        </>
      }
      testId="story-square"
    >
      <StoryBrowser list={list} />
    </PageFrame>
  )
}
