import { type Deed, readDeeds } from './between'
import { type Occasion, type Reading, readOccasion } from './occasions'
import { isQuestion } from './questions'
import { swapSides } from './sentences'
import { recall } from './told'
import { dropActs, type Moment } from './wording'

/** Nobody is glad to remember these. */
const SORE: readonly Occasion[] = ['loss', 'sad', 'grief', 'doubt', 'wistful', 'sick', 'ails', 'crush']
/** What nobody says to a friend who can't be more. */
export const ROMANCE: readonly Occasion[] = [
  'love',
  'loved',
  'saysLove',
  'howMuch',
  'us',
  'proposes',
  'jealous',
  'rival',
  'envies',
  'isShy',
  'marriage',
  'former',
  'ideal',
  'future',
  'hug',
  'darling',
]

/** Here it doesn't matter what was told before. */
export const AS_SAID: readonly Occasion[] = ['crisis', 'danger', 'human', 'ownName']

/** Deeds by which the agent got something of the person. */
const GIVEN: readonly Deed['kind'][] = ['gift', 'letter']

/** "今晚我们几点见面？" of what is still to come. */
const ASKS_AHEAD =
  /^(?!.*(?:上次|昨|第一次|[去见约]过|会了)).*(?:(?:几点|什么时候|哪).{0,6}(?:约会|见面|碰面)|还.{0,6}(?:约会|见面|碰面)[吗么?？]|(?:约会|见面|碰面).{0,6}(?:几点|什么时候|哪))/

const GIVES = /^(?:我.{0,4})?(?:给你[带买送做]了?|送(?:给|了)?你).{1,12}$/

/** Whoever has just named the day isn't asked for it. */
const DAY_AHEAD = /(?<!上)(?:今晚|[明后]天|明晚|这?周末|下周末|下?周[一二三四五六日])/

/** What the words are about, with what both know of it. */
export function readWords(
  heard: string,
  { speaker, name, said, told = [], deeds = [], ahead, day, hasParted }: Moment,
): Reading {
  const reading = readOccasion(heard)
  if (reading.occasion === 'statement' && heard.endsWith(`我是${name}`)) return { occasion: 'ownName', isAsked: false }
  if (speaker.isOnlyFriend && ROMANCE.includes(reading.occasion)) return { occasion: 'onlyFriend', isAsked: false }
  if (reading.occasion === 'howLong') {
    const [what, since] =
      /在一起|纪念日|开始/.test(heard) && day?.together ? ['在一起', day.together] : ['认识', day?.known]
    if (since && /什么时候|哪天|几号/.test(heard)) return { ...reading, occasion: 'sinceWhen', word: since.date }
    return { ...reading, word: since && since.count > 1 ? `${what}第${since.count}天` : `${what}的头一天` }
  }
  if (AS_SAID.includes(reading.occasion)) return reading
  if (ahead && ASKS_AHEAD.test(heard)) return { occasion: 'appointed', word: ahead, isAsked: false }
  // "我周六想去爬山。" "要不要一起去？"
  if (reading.occasion === 'outing') {
    // these words themselves and a memory may stand behind the day
    const lately = told.slice(-3).filter(({ daysAgo }) => daysAgo === 0)
    const word = lately.flatMap(({ text }) => DAY_AHEAD.exec(text)?.[0] ?? []).at(-1)
    if (word) return { occasion: 'outingOn', word, isAsked: false }
  }
  if (reading.occasion === 'ownWords')
    return { occasion: said.length > 0 ? 'ownWords' : 'unspoken', word: dropActs(said.at(-1) ?? ''), isAsked: false }
  if (reading.occasion === 'us' && hasParted) return { occasion: 'parted', isAsked: false }
  const recalled = isQuestion(heard) ? recall(heard, told) : undefined
  // nobody thanks for what was never given, in a parcel or in words
  const hasGiven =
    deeds.some(({ kind }) => GIVEN.includes(kind)) ||
    told.some(({ text }) => !isQuestion(text) && /[送带寄]|[给请]你/.test(text))
  if (!recalled && reading.occasion === 'kept' && !hasGiven) return { occasion: 'ungiven', isAsked: false }
  if (!recalled) {
    const known = readDeeds(heard, reading, deeds)
    // "我给你带了药" was a gift, too
    const gift = known.occasion === 'ungiven' && told.findLast(({ text }) => GIVES.test(text) && !isQuestion(text))
    return gift
      ? { occasion: 'recalls', word: swapSides(gift.text.replace(/[。！～\s]+$/, '')), isAsked: false }
      : known
  }
  const isSore = recalled.occasion === 'recalls' && SORE.includes(readOccasion(recalled.word ?? '').occasion)
  return { ...recalled, occasion: isSore ? 'recallsSoftly' : recalled.occasion, isAsked: false }
}
