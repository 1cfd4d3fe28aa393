/*
 * Turns the service's JSON into the read-only objects that the pet's screens work with.
 * `readCareResult` builds on `readPet`, which reads the clothes and the catalog through its two
 * helpers. Most absent fields get a default, but an item needs its id and a care result needs its
 * pet. Slot names are put in upper case on the way in, so the rest of the code can compare them
 * directly.
 */
import { UnclearAnswerError } from '@/core/api'
import { fieldsOf, readTruthy } from '@/core/fields'
import {
  asJsonObject,
  type JsonObject,
  readInt,
  readOptionalText,
  readSideList,
  readText,
  readTime,
  textOf,
} from '@/core/json'
import { requireId } from '@/core/requireId'
import type { IconName } from '@/ui/Icon'

/**
 * The order matters twice: it is the order of the wardrobe's choices and the paint order of the
 * outfit. A new slot also needs an entry in each record keyed by `Slot`, which TypeScript
 * enforces.
 */
export const SLOTS = ['HEAD', 'NECK', 'HAND', 'EFFECT'] as const
export type Slot = (typeof SLOTS)[number]

export const SLOT_LOOKS: Readonly<Record<Slot, { label: string; icon: IconName }>> = {
  HEAD: { label: '头饰', icon: 'face_retouching_natural' },
  NECK: { label: '颈饰', icon: 'notifications' },
  HAND: { label: '手持', icon: 'toys' },
  EFFECT: { label: '特效', icon: 'auto_awesome' },
}

/** Something that the pet can wear. */
export interface PetItem {
  readonly id: string
  /**
   * A plain string, since the service may send a category outside SLOTS. Such an item appears
   * under none of the wardrobe's choices.
   */
  readonly slot: string
  readonly name: string
  readonly description: string
  /**
   * Searched for a color word by `itemColor`: a key containing "mint" gives #2daa9b.
   */
  readonly assetKey: string
  readonly owned: boolean
}

/** The pet that the user and an agent look after together. All its numbers come from the service. */
export interface Pet {
  readonly adopted: boolean
  /** `agentName` and `avatarUrl` belong to the agent, `name` to the pet. */
  readonly agentName: string
  readonly avatarUrl: string | undefined
  readonly name: string
  readonly level: number
  /**
   * Shown as the total in the archive. The level bar uses `levelExperience` instead.
   */
  readonly experience: number
  readonly levelExperience: number
  readonly nextLevelExperience: number
  readonly stage: string
  readonly mood: number
  readonly fullness: number
  readonly cleanliness: number
  readonly vitality: number
  readonly dailyExperience: number
  readonly dailyLimit: number
  /** Item ids by slot. */
  readonly equipped: Readonly<Record<string, string>>
  readonly catalog: readonly PetItem[]
  readonly adoptedAt: Date | undefined
}

function readItem(fields: JsonObject): PetItem {
  // `of` is asked for the camelCase name and also finds the snake_case one, such as `item_id` for
  // `itemId`.
  const of = fieldsOf(fields)
  return {
    id: requireId(of('itemId')),
    slot: readText(of('category')).toUpperCase(),
    name: readText(of('itemName')),
    description: readText(of('description')),
    assetKey: readText(of('assetKey')),
    owned: readTruthy(of('owned')),
  }
}

/**
 * Turns { head: 7 } into { HEAD: '7' }. Ids must be text here because they are compared with
 * `PetItem.id` by `===`. Anything but an object gives an empty record.
 */
const readEquipped = (value: unknown): Record<string, string> =>
  Object.fromEntries(Object.entries(asJsonObject(value) ?? {}).map(([slot, id]) => [slot.toUpperCase(), textOf(id)]))

/**
 * An empty object still gives a complete pet: not adopted, level 1, with 0 of 80 experience.
 * `hunger` goes into `fullness` unchanged, without being inverted.
 */
export function readPet(fields: JsonObject): Pet {
  const of = fieldsOf(fields)
  return {
    adopted: readTruthy(of('adopted')),
    agentName: readText(of('modelName'), '好友'),
    avatarUrl: readOptionalText(of('avatarUrl')),
    name: readText(of('petName'), '糯团'),
    level: readInt(of('level'), 1),
    experience: readInt(of('experience')),
    levelExperience: readInt(of('currentLevelExperience')),
    nextLevelExperience: readInt(of('nextLevelExperience'), 80),
    stage: readText(of('growthStageName'), '幼崽期'),
    mood: readInt(of('mood'), 82),
    fullness: readInt(of('hunger'), 78),
    cleanliness: readInt(of('cleanliness'), 86),
    vitality: readInt(of('vitality'), 80),
    dailyExperience: readInt(of('dailyExperience')),
    dailyLimit: readInt(of('dailyExperienceLimit'), 60),
    equipped: readEquipped(of('equipped')),
    catalog: readSideList(of('catalog'), readItem),
    adoptedAt: readTime(of('adoptedAt')),
  }
}

/** The progress to the next level, from 0 to 1. */
export const levelShare = ({ levelExperience, nextLevelExperience }: Pet): number =>
  nextLevelExperience < 1 ? 0 : Math.min(1, Math.max(0, levelExperience / nextLevelExperience))

/**
 * These values go to the service as `actionType`, so they can't be renamed here alone.
 */
export type Care = 'PET' | 'FEED' | 'PLAY' | 'CLEAN' | 'REST'

export interface CareResult {
  readonly pet: Pet
  /** The text of the pet's speech bubble. */
  readonly words: string
  readonly levelUp: boolean
  readonly stageUp: boolean
  /** The service had already carried out this request, so `pet` may be out of date. */
  readonly isRepeat: boolean
}

export function readCareResult(fields: JsonObject): CareResult {
  const of = fieldsOf(fields)
  const pet = asJsonObject(of('state'))
  // Without this check, an answer that lacks the pet would be read as one made of defaults, not
  // adopted and at level 1.
  if (!pet) throw new UnclearAnswerError('互动失败，请稍后再试')
  const gained = readInt(of('experienceGained'))
  // Zero gain alone is not enough, the service must also report the limit. A gain of 0 without
  // that flag adds no second line.
  const isFull = gained === 0 && readTruthy(of('dailyLimitReached'))
  const growth = isFull ? '今天的成长值已满，照料状态仍然更新。' : gained >= 1 ? `成长 +${gained}` : ''
  // `filter(Boolean)` drops an empty part, so the line break appears only between two texts.
  return {
    pet: readPet(pet),
    words: [readText(of('reaction')), growth].filter(Boolean).join('\n'),
    levelUp: readTruthy(of('levelUp')),
    stageUp: readTruthy(of('stageUp')),
    isRepeat: readTruthy(of('duplicate')),
  }
}
