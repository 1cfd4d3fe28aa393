import { chanceOf } from '../world/chance'
import type { Agent } from '../world/records'
import { PLAIN } from './answers'
import { type Occasion, type Reading, readOccasion } from './occasions'
import { joinAnswers, partsOf } from './parts'
import { AS_SAID, readWords } from './readWords'
import { swapSides } from './sentences'
import { HEART } from './signs/heart'
import { FACTS } from './signs/life'
import { type Speaker, speakerOf } from './speaker'
import { recallTie } from './ties'
import { recall } from './told'
import { takeUp, thingsIn, topicsIn } from './topics'
import { type Moment, openWording } from './wording'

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

/** "七点半" is half of an answer, and no story to ask on about. */
const FRAGMENT = 4

const dropSigns = (text: string) => text.replace(/[\s，。！？、…~～,.!?]/g, '')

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
