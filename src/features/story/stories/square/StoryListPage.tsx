import { type AppLocation, router, usePage, usePageHolder } from '@/core/router'
import { createStoryList, StoryBrowser } from '@/shared/stories'
import { IconButton, TextButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'

/** All published stories, with links to the user's own. */
export default function StoryListPage() {
  const page = usePage()
  const list = usePageHolder(() => createStoryList())
  /** Opens a page that may change the stories, and loads them again afterwards. */
  const visit = async (location: AppLocation) => {
    await router.push(location)
    if (page.alive) void list.refresh()
  }
  return (
    <PageFrame
      title="故事模式"
      onRefresh={list.refresh}
      actions={
        <>
          <TextButton label="草稿箱" onTap={() => void visit('/stories/mine?tab=DRAFT')} testId="story-drafts" />
          <IconButton icon="add" label="创建故事" onTap={() => void visit('/stories/editor')} testId="story-create" />
        </>
      }
      testId="story-square"
    >
      <StoryBrowser list={list} />
    </PageFrame>
  )
}
