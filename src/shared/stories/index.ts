export { StoryCard } from './StoryCard'
export { StoryCover } from './StoryCover'
export { StoryHistoryEntry } from './StoryHistoryEntry'
export { createStoryList, type StoryList, type StoryListState } from './storyList'
export {
  fetchStoryDiscover,
  formatStoryCount,
  parseStoryPage,
  parseStorySummary,
  type StoryPage,
  type StorySummary,
} from './storySummary'
