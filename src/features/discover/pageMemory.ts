import type { Page } from '@/core/router'
import { createStoryList, type StoryList } from '@/shared/stories'

/** What the square keeps while another tab of its home page is chosen. */
interface PageMemory {
  readonly stories: StoryList
  /** How far the page was scrolled. */
  top: number
}

const memories = new WeakMap<Page, PageMemory>()

export function memoryOf(page: Page): PageMemory {
  const memory = memories.get(page) ?? { stories: createStoryList(), top: 0 }
  memories.set(page, memory)
  return memory
}
