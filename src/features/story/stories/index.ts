import { loadOrTell } from '@/ui/feedback'
import type { openCharacterSheet } from './characterSheet/StoryCharacterSheet'

export {
  newStoryCharacter,
  type StoryCharacterSheetTexts,
  type StoryCustomCharacter,
} from './characterSheet/storyCharacter'

/** Makes or edits somebody who exists only in one story or card. The sheet comes with its code when it is opened. */
export const openStoryCharacterSheet: typeof openCharacterSheet = async (input) =>
  (await loadOrTell(() => import('./characterSheet/StoryCharacterSheet')))?.openCharacterSheet(input)
