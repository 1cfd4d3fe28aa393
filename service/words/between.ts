import type { Occasion, Reading } from './occasions'

/** Something that a person and an agent have done together, or one for the other. */
export interface Deed {
  readonly kind: 'gift' | 'present' | 'game' | 'date' | 'letter' | 'pet'
  /** What was given to the agent or by it, or played; where they were; what a letter of the person was about; how their pet is called. */
  readonly name: string
  readonly end?: GameEnd
  /** How many, where it was coins. */
  readonly coins?: number
}

/** How a game has ended for the two; in a round of three they may have been on one side. */
export type GameEnd = 'userWon' | 'agentWon' | 'wonTogether' | 'lostTogether' | 'drawn' | 'broken'

/** Which deed answers a question, and how, when there was none. */
const ASKED: { readonly [on in Occasion]?: readonly [kind: Deed['kind'], none: Occasion] } = {
  given: ['gift', 'ungiven'],
  outcome: ['game', 'unplayed'],
  again: ['game', 'accepts'],
  went: ['date', 'unmet'],
  gaveMe: ['present', 'gaveMe'],
  wrote: ['letter', 'unwritten'],
  ourPet: ['pet', 'petless'],
}

/** Whose coins are asked for: all that were ever taken. */
const PAYMENTS: { readonly [on in Occasion]?: Deed['kind'] } = { paidMe: 'present', paidYou: 'gift' }

/** How often they did it, and how it is said that they never did. */
const TIMES: typeof ASKED = { datesHad: ['date', 'unmet'], gamesHad: ['game', 'unplayed'] }

/** "你送过我什么？" asks for more than the last. */
const ALL: { readonly [kind in Deed['kind']]?: RegExp } = { gift: /过|几/, present: /过|几/, date: /过/ }
const ONE = /刚|今天|上次|最[后近早]|昨|第一/
const MOST = 3

/** How each kind is told, where all of it is asked for. */
const TOLD: { readonly [kind in Deed['kind']]: (name: string) => string } = {
  date: (name) => `一起去过${name}`,
  game: (name) => `玩过${name}`,
  gift: (name) => `你送过我${name}`,
  present: (name) => `我给过你${name}`,
  letter: (name) => `你给我写过「${name}」那封信`,
  pet: (name) => `一起养着${name}`,
}

/** The last of each kind. */
function tellAll(deeds: readonly Deed[]): string {
  const kinds = Object.keys(TOLD) as Deed['kind'][]
  const last = kinds.flatMap((one) => deeds.findLast(({ kind }) => kind === one) ?? [])
  return last.map(({ kind, name }) => TOLD[kind](name)).join('，')
}

/** "蛋糕好吃吗？" of a cake that the person gave. */
const LIKED =
  /^(?:那|这)?[个本杯块只束份碗盒]?([^，。！？?你我他她]{2,8}?)(?:还|你|真|很)*(?:好[吃喝看用听玩]|甜|香|暖和|合身|喜欢)(?:[吗么没不]|[?？]?$)/

/** "喜欢这个瓶子吗？" */
const ASKS_LIKED = /喜欢(?:我送你?的|[那这][个本杯块只束份碗盒朵瓶]?)([^，。！？?你我他她]{1,8}?)子?[吗么不]?[?？]*$/

const FIRST = /第一|最早|最开始/

/** The one that is named, or was the first; else the last. */
function chooseDeed(heard: string, deeds: readonly Deed[]): Deed | undefined {
  // "我赢过你吗？" asks for any game
  const end = /我赢过|你输过/.test(heard) ? 'userWon' : /你赢过|我输过/.test(heard) ? 'agentWon' : undefined
  return (
    deeds.findLast(({ name }) => heard.includes(name)) ??
    deeds.findLast((one) => end && one.end === end) ??
    (FIRST.test(heard) ? deeds[0] : deeds.at(-1))
  )
}

/** A question about what the two had together is answered by the last time, or by there having been none. */
export function readDeeds(heard: string, reading: Reading, deeds: readonly Deed[]): Reading {
  const pet = deeds.findLast(({ kind }) => kind === 'pet')
  if (pet && (heard.includes(pet.name) || /我们的?小?(?:猫|宠物)/.test(heard)) && reading.occasion !== 'ourPet')
    return { occasion: 'petFares', word: pet.name, isAsked: false }
  // "书签是谁送我的？"
  const named = /谁.{0,2}[送给买]|送的还是/.test(heard) && deeds.findLast(({ name }) => heard.includes(name.slice(-2)))
  if (named && (named.kind === 'present' || named.kind === 'gift'))
    return { occasion: named.kind === 'present' ? 'gave' : 'given', word: named.name, isAsked: false }
  if (reading.occasion === 'shared')
    return { occasion: deeds.length > 0 ? 'shared' : 'unshared', word: tellAll(deeds), isAsked: false }
  const liked = (ASKS_LIKED.exec(heard) ?? LIKED.exec(heard))?.[1]
  if (liked && deeds.some(({ kind, name }) => kind === 'gift' && name.includes(liked)))
    return { occasion: 'kept', isAsked: false }
  const payment = PAYMENTS[reading.occasion]
  if (payment) {
    const sum = deeds.reduce((all, { kind, coins = 0 }) => all + (kind === payment ? coins : 0), 0)
    return sum > 0 ? { occasion: 'paid', word: `${sum}虚拟币`, isAsked: false } : reading
  }
  const times = TIMES[reading.occasion]
  if (times) {
    const count = deeds.filter((one) => one.kind === times[0]).length
    return { occasion: count > 0 ? reading.occasion : times[1], word: `${count}`, isAsked: false }
  }
  const [kind, none] = ASKED[reading.occasion] ?? []
  if (!kind || !none) return reading
  const ofKind = deeds.filter((one) => one.kind === kind)
  const deed = chooseDeed(heard, ofKind)
  if (!deed) return { occasion: none, isAsked: false }
  const all = [...new Set(ofKind.map(({ name }) => name))].slice(-MOST).join('、')
  const asksAll = ALL[kind]?.test(heard) && !ONE.test(heard) && !heard.includes(deed.name)
  const occasion = kind === 'present' ? 'gave' : (reading.occasion === 'outcome' && deed.end) || reading.occasion
  return { occasion, word: asksAll ? all : deed.name, isAsked: false }
}
