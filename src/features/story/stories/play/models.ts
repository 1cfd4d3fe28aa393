import { parseWhole } from '@/core/json'
import { tabMemory } from '@/platform/tabMemory'
import type { ChatModel } from '@/shared/models'
import type { StorySave } from '../records/storySave'

/** A language model that can write the next scene. */
export type StoryModelChoice = Pick<
  ChatModel,
  | 'id'
  | 'name'
  | 'costPerMsg'
  | 'billingMode'
  | 'inputPricePer1m'
  | 'outputPricePer1m'
  | 'chatPassCovered'
  | 'exclusive'
  | 'hasAccess'
>

/** Shown while the chosen model isn't in the list. */
const FALLBACK: StoryModelChoice = {
  id: '1',
  name: '青岚',
  costPerMsg: 1,
  billingMode: 'PER_REPLY',
  chatPassCovered: true,
  exclusive: false,
  hasAccess: true,
}

/** The id of a model that can't write stories. */
const CHAT_ONLY = 9

export const storyModels = (models: readonly ChatModel[]): readonly StoryModelChoice[] =>
  models.filter(({ id }) => (parseWhole(id) ?? 0) >= 1 && parseWhole(id) !== CHAT_ONLY)

/** The price of a turn. Models that are billed by tokens have no fixed price. */
export const turnPrice = ({ billingMode, costPerMsg }: StoryModelChoice): string =>
  billingMode === 'TOKEN' ? '按量计费' : `每轮 ${costPerMsg} 能量`

export const isModelLocked = ({ exclusive, hasAccess }: StoryModelChoice): boolean => exclusive && !hasAccess

export const findModel = (models: readonly StoryModelChoice[], chosenId: number): StoryModelChoice =>
  models.find(({ id }) => parseWhole(id) === chosenId) ?? FALLBACK

/** After a reload, the user's choice still counts. Otherwise a dearer model would write unnoticed. */
export const keepChosenModel = (conversationId: string, modelId: number) =>
  tabMemory.write(`story_model ${conversationId}`, `${modelId}`)

/** The model that the user has chosen for the save, or that the save prefers, or else the first usable one. */
export function pickStoryModelType(
  models: readonly StoryModelChoice[],
  { conversationId, defaultModelType }: StorySave,
): number {
  const preferred = parseWhole(tabMemory.read(`story_model ${conversationId}`) ?? '') ?? defaultModelType
  // the models aren't loaded yet, and the story doesn't wait for them
  if (models.length === 0) return preferred
  const usable = models.filter((model) => !isModelLocked(model)).map(({ id }) => parseWhole(id) ?? 1)
  return usable.includes(preferred) ? preferred : (usable[0] ?? 1)
}
