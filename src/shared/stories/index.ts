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
export { type GameStat, type GameStatChange, readStoryGameState, type StoryGameState } from './gameState'
export { StoryBrowser } from './StoryBrowser'
export { StoryCover } from './StoryCover'
export {
  isCustomCharacter,
  isDraftLike,
  NARRATOR_ID,
  normalizeStoryType,
  readStoryCharacter,
  readStoryDetail,
  type StoryCharacter,
  type StoryDetail,
  type StoryType,
  storyTypeLabel,
} from './storyDetail'
export { createStoryList } from './storyList'
export { formatStoryCount, type StorySummary } from './storySummary'
