import { chanceOf } from '../world/chance'
import type { Agent } from '../world/records'
import { PLAIN } from './answers'
import { type Deed, readDeeds } from './between'
import { type Occasion, type Reading, readOccasion } from './occasions'
import { joinAnswers, partsOf } from './parts'
import { isQuestion } from './questions'
import { swapSides } from './sentences'
import { HEART } from './signs/heart'
import { FACTS } from './signs/life'
import { type Speaker, speakerOf } from './speaker'
import { recallTie } from './ties'
import { recall } from './told'
import { takeUp, thingsIn, topicsIn } from './topics'
import { dropActs, type Moment, openWording } from './wording'

/**
 * How much is said: one thing ("line", for messages), what is done while it is said, too ("scene", face to face),
 * several paragraphs ("long"), a word under somebody's post ("comment") or at a game ("game"), and what it
 * writes about itself, to nobody ("page").
 */
export type Form = 'line' | 'scene' | 'long' | 'comment' | 'game' | 'page'

/** So many lines pass before a gesture comes back. */
const ACT_MEMORY = 5

/** To these somebody may have something like it to tell. */
const COMPARABLE: readonly Occasion[] = ['statement', 'thing', 'weather', 'fair', 'food']
/** What somebody tells of themselves holds also when they are asked for it. */
const ASKING: readonly Occasion[] = [
  'question',
  'whenWas',
  'atWhatTime',
  'forHowLong',
  'when',
  'where',
  'why',
  'whom',
  'howMany',
  'whether',
  'has',
  'fears',
  'feels',
  'skill',
  'knows',
  'prefers',
  'weather',
]
/** Whatever was said before: here nothing else will do, not even something new. */
const PLAINLY: readonly Occasion[] = [
  'crisis',
  'danger',
  'human',
  'onlyFriend',
  ...(Object.keys(HEART) as (keyof typeof HEART)[]).filter((occasion) => occasion !== 'love'),
  'parted',
  'recalls',
  'recallsSoftly',
  'partly',
  'untold',
  'unsaid',
  'quotes',
  'ownName',
  'given',
  'paid',
  'paidMe',
  'paidYou',
  'sinceWhen',
  'went',
  'appointed',
  'shared',
  'wrote',
  'unwritten',
  'gave',
  'ourPet',
  'petFares',
  'userWon',
  'agentWon',
  'wonTogether',
  'lostTogether',
  'drawn',
  'broken',
  'datesHad',
  'gamesHad',
  'ownWords',
  'unspoken',
  'received',
  'wishesFor',
  'owes',
  'privacy',
]

/** Nobody is glad to remember these. */
const SORE: readonly Occasion[] = ['loss', 'sad', 'grief', 'doubt', 'wistful', 'sick', 'ails', 'crush']
/** "七点半" is half of an answer, and no story to ask on about. */
const FRAGMENT = 4

const dropSigns = (text: string) => text.replace(/[\s，。！？、…~～,.!?]/g, '')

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
const AS_SAID: readonly Occasion[] = ['crisis', 'danger', 'human', 'ownName']

/** Deeds by which the agent got something of the person. */
const GIVEN: readonly Deed['kind'][] = ['gift', 'letter']

/** "今晚我们几点见面？" of what is still to come. */
const ASKS_AHEAD =
  /^(?!.*(?:上次|昨|第一次|[去见约]过|会了)).*(?:(?:几点|什么时候|哪).{0,6}(?:约会|见面|碰面)|还.{0,6}(?:约会|见面|碰面)[吗么?？]|(?:约会|见面|碰面).{0,6}(?:几点|什么时候|哪))/

const GIVES = /^(?:我.{0,4})?(?:给你[带买送做]了?|送(?:给|了)?你).{1,12}$/

/** Whoever has just named the day isn't asked for it. */
const DAY_AHEAD = /(?<!上)(?:今晚|[明后]天|明晚|这?周末|下周末|下?周[一二三四五六日])/

/** What the words are about, with what both know of it. */
function readWords(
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

/** Whoever has written an agent may have written this, too. */
function recallOwn(speaker: Speaker, { occasion }: Reading, words: string): string | undefined {
  if (speaker[occasion]) return undefined
  // asked as of something known, "你养宠物吗？" wants to hear which
  const own = recall(
    `记得${swapSides(words)}`,
    (speaker.written ?? []).map((text) => ({ text, daysAgo: 0 })),
  )
  return own?.occasion === 'recalls' || (own?.occasion === 'partly' && occasion === 'family')
    ? `${swapSides(own.word ?? '')}。`
    : undefined
}

/** What somebody says in this moment. The same moment always gives the same words. */
export function speak(moment: Moment, form: Form = 'line'): string {
  const { speaker, heard } = moment
  const chance = chanceOf(`${moment.self} ${moment.seed} ${heard ?? ''} says`)
  const { pick, between } = chance
  const { choose, answer, answerSurely, fact, repeatOldest } = openWording(moment, chance)
  const tell = () => choose(speaker.life)
  const ask = () => answer('asks')
  /** Something new, of oneself or of the other one. */
  const begin = () => (between(0, 1) < 0.6 ? (tell() ?? ask()) : (ask() ?? tell()))

  function respond(reading: Reading, words = ''): string | undefined {
    const { occasion } = reading
    const tie = AS_SAID.includes(occasion) ? undefined : recallTie(words, speaker.ties ?? [])
    if (tie) return fact(occasion, tie)
    if (PLAINLY.includes(occasion)) return answerSurely(reading)
    const example = words && speaker.taught?.find((one) => dropSigns(one.heard) === dropSigns(words))
    const wanted = example && choose(example.replies)
    if (wanted) return wanted
    const lore = speaker.lore?.find((one) => one.words.every((list) => list.some((word) => words.includes(word))))
    const news = lore && choose([lore.text])
    if (news) return news
    if (lore && ASKING.includes(occasion)) return fact(occasion, lore.text)
    if (occasion === 'clock' && moment.clock) return moment.clock
    const written =
      FACTS.includes(occasion) || ASKING.includes(occasion) ? recallOwn(speaker, reading, words) : undefined
    if (written || FACTS.includes(occasion) || occasion === 'who') return fact(occasion, written)
    if (occasion === 'nod') return begin()
    const things = thingsIn(words)
    const alike = speaker.life.filter((text) => thingsIn(text).some((thing) => things.includes(thing)))
    const topics = topicsIn(words)
    const known = speaker.life.filter((text) => topics.some((topic) => text.includes(topic)))
    if (occasion === 'tells' || occasion === 'andYou') {
      const wish = occasion === 'tells' ? (choose(known) ?? choose(alike)) : undefined
      return `${answer(reading) ?? ''}${wish ?? tell() ?? repeatOldest(speaker.life) ?? ask() ?? ''}`
    }
    // "你喝咖啡吗？" has its answer in what they like best or fear
    const own = [speaker.favourite, speaker.afraid]
      .flatMap((one) => one ?? [])
      .find((text) => topics.some((topic) => text.includes(topic)))
    if (own && (occasion === 'prefers' || occasion === 'fears')) return fact(occasion, own)
    if (reading.isAsked && ASKING.includes(occasion))
      return choose(known) ?? choose(alike) ?? answer(reading) ?? answerSurely(reading)
    // "那声音像什么？" asks for something of its life, too
    if (occasion === 'question') return choose(known) ?? answer(reading) ?? answerSurely(reading)
    // whoever is told something asks on, or has something like it to tell
    const likeness = COMPARABLE.includes(occasion) && !speaker[occasion] ? choose(alike) : undefined
    if (likeness) return `${answer('listens') ?? ''}${likeness}`
    if (occasion === 'statement' && dropSigns(words).length < FRAGMENT) return answer('fragment') ?? answer(reading)
    // after a few words more than that: who only nods soon seems to be elsewhere
    const wasShort = (moment.said.at(-1) ?? '').length < 14
    const question = occasion === 'statement' && wasShort ? answer('asksOn') : undefined
    if (question) return `${takeUp(words) ?? answer('listens') ?? ''}${question}`
    // whoever says or asks something is answered, also when all has been said to such things
    return answer(reading) ?? (words ? answerSurely(reading) : undefined)
  }
  /** Each question of a message is answered, and a greeting comes before it. */
  function respondToAll(): string | undefined {
    if (moment.occasion || heard === undefined)
      return respond({ occasion: moment.occasion ?? 'nod', isAsked: false }, heard)
    const { greets, texts } = partsOf(heard)
    const readings = texts.map((text) => ({ text, reading: readWords(text, moment) }))
    // "你会做饭吗？会做什么？" asks once
    const asked = readings.filter(
      ({ reading }, place) => !readings.slice(0, place).some((one) => one.reading.occasion === reading.occasion),
    )
    const answers = asked.flatMap(({ text, reading }) => respond(reading, text) ?? [])
    const greeting = greets && answers.length > 0 ? answer('greets') : undefined
    return joinAnswers(greeting ? [greeting, ...answers] : answers) || undefined
  }

  if (form === 'page') return [tell(), tell(), tell()].join('') || (repeatOldest(speaker.life) ?? ask() ?? '')
  const { occasion = heard === undefined ? 'nod' : readOccasion(heard).occasion } = moment
  // at a game nobody tells of their life
  if (form === 'game' && ['statement', 'nod', 'question'].includes(occasion)) return answer('plays') ?? '到你了。'
  if (form === 'comment')
    return (occasion === 'statement' ? undefined : respondToAll()) ?? answer('comment') ?? '看到了。'
  const words = respondToAll() ?? begin() ?? repeatOldest([...speaker.life, ...PLAIN.asks]) ?? ''
  if (form === 'line') return words
  const acts = speaker.acts.filter((act) => !moment.said.slice(-ACT_MEMORY).some((line) => line.includes(act)))
  const showsAct = acts.length > 0 && !words.includes('（') && (form === 'long' || between(0, 1) < 0.65)
  const opening = showsAct ? `（${pick(acts)}）${words}` : words
  return form === 'long' ? [opening, tell(), tell(), ask()].filter(Boolean).join('\n\n') : opening
}

/** The first thing that a new friend says in the messenger; whoever has talked with the person before is no new one. */
export const greetNewFriend = (agent: Agent, isKnown: boolean): string =>
  speak({
    speaker: speakerOf(agent),
    self: agent.name,
    name: '',
    closeness: isKnown ? 'friend' : 'stranger',
    hour: 12,
    occasion: 'befriended',
    said: [],
    seed: '',
  })
