/*
 * Keeps one virtual pet for each pair of user and agent, and lets the user name it, care for it
 * and dress it up. Only the total experience is stored; level, stage and owned items are computed
 * from it whenever they are needed. Adoption has to come first, because `petOf` refuses the other
 * changes without a pet. Each route ends by describing the whole state anew, so the app never has
 * to combine partial answers.
 */
import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { rememberDeed } from '../../shared/deeds'
import type { Friend } from '../../world/phone'

interface Pet {
  name: string
  adoptedAt: number
  /**
   * The total since adoption. Caring only adds to it, so a level is never lost.
   */
  experience: number
  /** The experience that was gained today. */
  daily: { day: number; experience: number }
  /**
   * This and the next three values stay between 0 and 100, which the care action enforces.
   */
  mood: number
  hunger: number
  cleanliness: number
  vitality: number
  /**
   * Item ids by slot, so a slot holds one item at most.
   */
  equipped: Record<string, string>
}

const DAILY_LIMIT = 60
const FIRST_LEVEL = 80
/**
 * Each stage with its first level. `stageOf` needs them in ascending order.
 */
const STAGES = [
  [1, '幼崽期'],
  [4, '成长期'],
  [8, '成年期'],
] as const

type Stat = 'mood' | 'hunger' | 'cleanliness' | 'vitality'
/**
 * What each kind of care does. `growth` is the experience before the daily limit, and `changes`
 * are added to the current values, so a care can also cost something: playing lowers vitality and
 * hunger.
 */
const CARES: Record<string, { growth: number; changes: Partial<Record<Stat, number>>; reaction: string }> = {
  PET: { growth: 4, changes: { mood: 6 }, reaction: '咕噜咕噜……它把脑袋往你手心里拱了拱。' },
  FEED: { growth: 8, changes: { hunger: 14, mood: 2 }, reaction: '小鱼干不见了，只剩下一圈胡子在动。' },
  PLAY: { growth: 10, changes: { mood: 8, vitality: -8, hunger: -4 }, reaction: '扑！毛线球赢了，但它不承认。' },
  CLEAN: { growth: 6, changes: { cleanliness: 16, mood: -2 }, reaction: '湿漉漉的一团，现在闻起来像晒过的被子。' },
  REST: { growth: 4, changes: { vitality: 18 }, reaction: '它盘成一个糯米团子，尾巴盖住了鼻子。' },
}

/**
 * Id, slot, name and the level from which the pet owns the item. Nothing is stored about
 * ownership.
 */
const ITEMS = [
  ['ribbon_rose', 'HEAD', '蜜桃蝴蝶结', 1],
  ['ribbon_mint', 'HEAD', '薄荷蝴蝶结', 1],
  ['ribbon_star', 'HEAD', '星星蝴蝶结', 3],
  ['bell_rose', 'NECK', '小红铃铛', 1],
  ['bell_sky', 'NECK', '晴空项圈', 2],
  ['wand_star', 'HAND', '星星逗猫棒', 1],
  ['wand_mint', 'HAND', '薄荷魔法棒', 4],
  ['glow_star', 'EFFECT', '一闪一闪', 2],
  ['glow_sky', 'EFFECT', '落雨微光', 5],
] as const

/** The first level needs `FIRST_LEVEL` points, each following one half of that more. */
function levelOf(experience: number) {
  // For 250 points: 80 are used up for level 2 (170 left, next 120), then 120 for level 3 (50
  // left, next 160). The result is level 3 with 50 of 160 points. Reaching the exact number
  // already counts as the next level.
  let [level, left, next] = [1, experience, FIRST_LEVEL]
  while (left >= next) {
    left -= next
    next += FIRST_LEVEL / 2
    level += 1
  }
  return { level, left, next }
}

/**
 * Counts the stages reached, starting from 1: level 5 has passed 1 and 4, which gives 2. The name
 * is therefore found at this number minus one.
 */
const stageOf = (level: number) => STAGES.filter(([from]) => level >= from).length

/** A kitten that a user and an agent have together. */
export default function addPet({ get, post, put, state, now }: Service) {
  // Held in memory for as long as the service runs. The key contains both ids, so two users with
  // the same agent have separate pets.
  const pets = new Map<string, Pet>()
  const once = answerOnce()
  const keyOf = ({ userId, agent }: Friend) => `${userId} ${agent.id}`
  const today = () => chinaDay(now())
  const petOf = (friend: Friend): Pet => {
    const pet = pets.get(keyOf(friend))
    if (!pet) throw refuse(400, '先把它接回家吧')
    return pet
  }

  /** Also tells the agent the name. */
  function nameIt(friend: Friend, name: string) {
    // `petOf` throws if there is no pet, so the agent isn't told of a name that doesn't exist.
    petOf(friend).name = name
    rememberDeed(state, friend.userId, friend.agent.id, { kind: 'pet', name, at: now() })
  }

  // Also works before adoption: the answer then has `adopted: false`, level 1, a default name and
  // no values for mood and the like. Experience of an earlier day counts as 0 here, since the
  // stored day only changes with the next care.
  function describe(friend: Friend) {
    const { agent, remark } = friend
    const pet = pets.get(keyOf(friend))
    const { level, left, next } = levelOf(pet?.experience ?? 0)
    return {
      adopted: pet !== undefined,
      modelId: agent.id,
      modelName: remark || agent.name,
      avatarUrl: agent.avatarUrl,
      petName: pet?.name ?? '糯团',
      level,
      experience: pet?.experience ?? 0,
      currentLevelExperience: left,
      nextLevelExperience: next,
      growthStage: stageOf(level),
      growthStageName: STAGES[stageOf(level) - 1]?.[1],
      mood: pet?.mood,
      hunger: pet?.hunger,
      cleanliness: pet?.cleanliness,
      vitality: pet?.vitality,
      dailyExperience: pet?.daily.day === today() ? pet.daily.experience : 0,
      dailyExperienceLimit: DAILY_LIMIT,
      equipped: pet?.equipped ?? {},
      catalog: ITEMS.map(([itemId, category, itemName, from]) => ({
        itemId,
        category,
        itemName,
        description: `Lv.${from} 获得`,
        assetKey: itemId,
        owned: level >= from,
      })),
      adoptedAt: pet && writeChinaTime(pet.adoptedAt),
    }
  }

  const friendOf = (user: { id: string }, agentId: string) => state.phone.friendOf(user.id, agentId)
  get('/deziv/pet/state', { query: { model_id: 'id' } }, ({ user, query }) => describe(friendOf(user, query.model_id)))

  post('/deziv/pet/adopt', { body: { modelId: 'id' } }, ({ user, body }) => {
    const friend = friendOf(user, body.modelId)
    const key = keyOf(friend)
    const care = { mood: 82, hunger: 78, cleanliness: 86, vitality: 80 }
    const daily = { day: today(), experience: 0 }
    // Adopting again leaves the existing pet as it is. A new pet must be in the map before
    // `nameIt` runs, which looks it up and replaces the empty name.
    if (!pets.has(key)) {
      pets.set(key, { name: '', adoptedAt: now(), experience: 0, daily, ...care, equipped: {} })
      nameIt(friend, '糯团')
    }
    return describe(friend)
  })

  put('/deziv/pet/name', { body: { modelId: 'id', petName: 'text' } }, ({ user, body }) => {
    const friend = friendOf(user, body.modelId)
    nameIt(friend, body.petName)
    return describe(friend)
  })

  const care = { modelId: 'id', actionType: 'text', requestId: 'text' } as const
  post('/deziv/pet/action', { body: care }, ({ user, body }) => {
    // Set inside the callback. If `once` answers without running it, this stays false and the
    // answer is marked as a duplicate.
    let isFirst = false
    const answer = once(user, body.requestId, () => {
      isFirst = true
      const friend = friendOf(user, body.modelId)
      const pet = petOf(friend)
      const done = CARES[body.actionType]
      if (!done) throw refuse(400, '它不明白你想做什么', { wrong: `unknown care "${body.actionType}"` })
      // Taken before the experience is added, to tell afterwards whether a level or stage was
      // reached.
      const before = levelOf(pet.experience).level
      // A new day starts with the first care on it. This must happen before the next line, which
      // reads what is left of the limit.
      if (pet.daily.day !== today()) pet.daily = { day: today(), experience: 0 }
      // With 56 points gained today, playing brings 4 instead of 10. At the limit it brings 0, but
      // the care still changes the pet's values below.
      const gained = Math.min(done.growth, DAILY_LIMIT - pet.daily.experience)
      pet.daily.experience += gained
      pet.experience += gained
      for (const [stat, change] of Object.entries(done.changes) as [Stat, number][])
        pet[stat] = Math.min(100, Math.max(0, pet[stat] + change))
      const { level } = levelOf(pet.experience)
      return {
        actionType: body.actionType,
        reaction: done.reaction,
        experienceGained: gained,
        dailyLimitReached: pet.daily.experience >= DAILY_LIMIT,
        levelUp: level > before,
        stageUp: stageOf(level) > stageOf(before),
        state: describe(friend),
      }
    })
    return { ...answer, duplicate: !isFirst }
  })

  put('/deziv/pet/equipment', { body: { modelId: 'id', slotCode: 'text', itemId: 'id?' } }, ({ user, body }) => {
    const friend = friendOf(user, body.modelId)
    const { equipped } = petOf(friend)
    const { level } = levelOf(petOf(friend).experience)
    // The slot must match too, so an item can't be worn in the wrong place. Without an item id the
    // slot is emptied, which is decided before the check for a missing item.
    const item = ITEMS.find(([id, slot]) => id === body.itemId && slot === body.slotCode)
    if (!body.itemId) delete equipped[body.slotCode]
    else if (!item || item[3] > level) throw refuse(400, '它还没有这件装扮')
    else equipped[body.slotCode] = item[0]
    return describe(friend)
  })
}
