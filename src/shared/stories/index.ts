export { fetchStoryDiscover, parseStoryPage } from './api'
export { StoryCard } from './StoryCard'
export { StoryCover } from './StoryCover'
export { StoryHistoryEntry } from './StoryHistoryEntry'
export { createStoryList, type StoryList } from './storyList'
export {
  formatStoryCount,
  parseStorySummary,
  type StorySummary,
} from './storySummary'
