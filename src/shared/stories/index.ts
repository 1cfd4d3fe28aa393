export { fetchStoryDiscover, parseStoryPage } from './api'
export {
  ENDING_KINDS,
  type EndingKind,
  type EndingRank,
  type EndingsSummary,
  endingKindFor,
  endingReachLine,
  NO_ENDINGS,
  readEndingRank,
  readEndingsSummary,
  readStoryEnding,
  type StoryEnding,
} from './endings'
export {
  type GameEvent,
  type GameStat,
  type GameStatChange,
  readStoryGameState,
  type StoryGameState,
} from './gameState'
export { StoryBrowser } from './StoryBrowser'
export { StoryCard } from './StoryCard'
export { StoryCover } from './StoryCover'
export { StoryHistoryEntry } from './StoryHistoryEntry'
export {
  isDraftLike,
  NARRATOR_ID,
  normalizeStoryType,
  readOpeningMessage,
  readStoryCharacter,
  readStoryDetail,
  type StoryChapter,
  type StoryCharacter,
  type StoryDetail,
  type StoryOpeningMessage,
  type StoryType,
  storyTypeLabel,
} from './storyDetail'
export { createStoryList, type StoryList } from './storyList'
export {
  formatStoryCount,
  parseStorySummary,
  type StorySummary,
} from './storySummary'
