/*
 * Holds the author's stories and carries out changes to them. Publishing, taking down and deleting
 * all run through `change`, which locks the story, does the work, renews the list and unlocks it
 * again. The work edits the list itself first, so the result shows before the renewal is done.
 * Users learn of success or failure from a snack.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { changeSurely } from '@/shared/outbox'
import { isDraftLike, type StorySummary } from '@/shared/stories'
import { showSnack, tellFailure } from '@/ui/feedback'
import { deleteAuthorStory, fetchAuthorStories, fetchAuthorStory, publishStory, unpublishStory } from '../editor/api'

/**
 * The order is that of the tabs on the page, and `has` decides which statuses belong to each.
 */
export const WORKBENCH_TABS = [
  { value: 'ALL', label: '全部', has: () => true },
  { value: 'DRAFT', label: '草稿', has: isDraftLike },
  { value: 'REVIEW', label: '审核中', has: (status: string) => status === 'PENDING_REVIEW' },
  { value: 'PUBLISHED', label: '已发布', has: (status: string) => status === 'PUBLISHED' },
] as const

export type WorkbenchTab = (typeof WORKBENCH_TABS)[number]['value']

/** Reads the tab from the URL, in upper or lower case. */
export const readWorkbenchTab = (text: string): WorkbenchTab =>
  WORKBENCH_TABS.find(({ value }) => value === text.toUpperCase())?.value ?? 'ALL'

const say = (text: string) => showSnack(text, { seconds: 4 })

/** The user's own stories. `confirm` asks before a story is deleted. */
export function createOwnStories(confirm: (story: StorySummary) => Promise<boolean | undefined>) {
  const list = pagedHolder({ load: fetchAuthorStories, keyOf: ({ storyId }) => storyId })
  const working = stateHolder<ReadonlySet<string>>(new Set())

  /** Only one change per story can run at a time. */
  async function change({ storyId }: StorySummary, work: () => Promise<void>) {
    // Checked and set without an await in between, so the second of two quick taps already finds
    // the id and does nothing.
    if (working.get().has(storyId)) return
    working.set((ids) => new Set(ids).add(storyId))
    try {
      await work()
      await list.renew()
    } catch (error) {
      tellFailure(error, '操作失败，请稍后重试', say)
      // the story may have been changed elsewhere
      await list.renew()
    } finally {
      // Runs after failures too, or the story's buttons would stay disabled. Only this id is
      // removed, as other stories may still be busy.
      working.set((ids) => new Set([...ids].filter((id) => id !== storyId)))
    }
  }

  return {
    ...list,
    /** Ids of stories that are being published, taken down or deleted. */
    working: working as Watchable<ReadonlySet<string>>,

    async togglePublished(story: StorySummary) {
      const { storyId, status } = story
      // Goes by the status of the story passed in, not by the one in the list.
      if (status === 'PENDING_REVIEW') return say('故事正在审核中，请等待审核结果')
      const setStatus = (next: string) =>
        list.edit((stories) => stories.map((one) => (one.storyId === storyId ? { ...one, status: next } : one)))
      await change(story, async () => {
        if (status === 'PUBLISHED') {
          // The second function asks the service whether the story is no longer published, which
          // tells if the takedown took effect.
          await changeSurely(
            () => unpublishStory(storyId),
            async () => (await fetchAuthorStory(storyId)).status !== 'PUBLISHED',
          )
          await setStatus('DRAFT')
          return say('故事已下架')
        }
        // Here the check returns the status itself once the story is no longer a draft, so that
        // review can be told apart from published.
        const next = await changeSurely(
          () => publishStory(storyId),
          async () => {
            const { status: now } = await fetchAuthorStory(storyId)
            return !isDraftLike(now) && now
          },
        )
        // If no status came back, the story is shown as published until the renewal brings the
        // real one.
        await setStatus(next || 'PUBLISHED')
        say(next === 'PENDING_REVIEW' ? '故事已提交审核' : '故事已发布')
      })
    },

    async remove(story: StorySummary) {
      // A dialog closed without an answer gives undefined and counts as a no. The story isn't
      // locked while the question is open.
      if (!(await confirm(story))) return
      await change(story, async () => {
        await deleteAuthorStory(story.storyId)
        await list.edit((stories) => stories.filter(({ storyId }) => storyId !== story.storyId))
        say('故事已删除')
      })
    },
  }
}

export type OwnStories = ReturnType<typeof createOwnStories>
