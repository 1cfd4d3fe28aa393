import { loadOrTell } from '@/ui/feedback'
import type { openCharacterSheet } from './characterSheet/StoryCharacterSheet'

export {
  newStoryCharacter,
  type StoryCharacterSheetTexts,
  type StoryCustomCharacter,
} from './characterSheet/storyCharacter'

/** Lets the user create or edit a character for one story or card. Returns undefined if it wasn't saved. */
export const openStoryCharacterSheet: typeof openCharacterSheet = async (input) =>
  (await loadOrTell(() => import('./characterSheet/StoryCharacterSheet')))?.openCharacterSheet(input)
