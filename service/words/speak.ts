import { chanceOf } from '../world/chance'
import type { Agent } from '../world/records'
import { PLAIN } from './answers'
import { type Occasion, type Reading, readOccasion } from './occasions'
import { speakerOf } from './speaker'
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
  'whether',
  'has',
  'fears',
  'feels',
  'skill',
  'knows',
  'prefers',
  'weather',
]

const dropSigns = (text: string) => text.replace(/[\s，。！？、…~～,.!?]/g, '')

/** Whoever was given nothing can't say what it was. */
const readGiven = (reading: Reading, { gift }: Moment): Reading =>
  reading.occasion === 'given' ? (gift ? { ...reading, word: gift } : { occasion: 'question', isAsked: true }) : reading

/** What somebody says in this moment. The same moment always gives the same words. */
export function speak(moment: Moment, form: Form = 'line'): string {
  const { speaker, heard } = moment
  const chance = chanceOf(`${moment.self} ${moment.seed} ${heard ?? ''} says`)
  const { pick, between } = chance
  const reading: Reading = moment.occasion
    ? { occasion: moment.occasion, isAsked: false }
    : heard === undefined
      ? { occasion: 'nod', isAsked: false }
      : readGiven(readOccasion(heard), moment)
  const { choose, answer, repeatOldest } = openWording(moment, reading, chance)
  const things = thingsIn(heard ?? '')
  const tell = () => choose(speaker.life)
  const ask = () => answer('asks')
  /** Something new, of oneself or of the other one. */
  const begin = () => (between(0, 1) < 0.6 ? (tell() ?? ask()) : (ask() ?? tell()))

  function respond(): string | undefined {
    const { occasion } = reading
    // whatever was said before: here nothing else will do
    if (occasion === 'crisis' || occasion === 'human') return answer(occasion) ?? repeatOldest(PLAIN[occasion])
    const example = heard && speaker.taught?.find((one) => dropSigns(one.heard) === dropSigns(heard))
    const wanted = example && choose(example.replies)
    if (wanted) return wanted
    if (occasion === 'clock' && moment.clock) return moment.clock
    if (occasion === 'nod') return begin()
    if (occasion === 'tells' || occasion === 'andYou')
      return `${answer(occasion) ?? ''}${tell() ?? repeatOldest(speaker.life) ?? ask() ?? ''}`
    const alike = speaker.life.filter((text) => thingsIn(text).some((thing) => things.includes(thing)))
    const topics = topicsIn(heard ?? '')
    const known = speaker.life.filter((text) => topics.some((topic) => text.includes(topic)))
    if (reading.isAsked && ASKING.includes(occasion)) return choose(known) ?? choose(alike) ?? answer(occasion)
    // "那声音像什么？" asks for something of its life, too
    if (occasion === 'question') return choose(known) ?? answer(occasion)
    // whoever is told something asks on, or has something like it to tell
    const likeness = COMPARABLE.includes(occasion) && !speaker[occasion] ? choose(alike) : undefined
    if (likeness) return `${answer('listens') ?? ''}${likeness}`
    // after a few words more than that: who only nods soon seems to be elsewhere
    const wasShort = (moment.said.at(-1) ?? '').length < 14
    const question = occasion === 'statement' && wasShort ? answer('asksOn') : undefined
    return question ? `${takeUp(heard ?? '') ?? answer('listens') ?? ''}${question}` : answer(occasion)
  }

  if (form === 'page') return tell() ?? repeatOldest(speaker.life) ?? ask() ?? ''
  // at a game nobody tells of their life
  if (form === 'game' && ['statement', 'nod', 'question'].includes(reading.occasion))
    return answer('plays') ?? '到你了。'
  if (form === 'comment')
    return (reading.occasion === 'statement' ? undefined : respond()) ?? answer('comment') ?? '看到了。'
  const words = respond() ?? begin() ?? repeatOldest([...speaker.life, ...PLAIN.asks]) ?? ''
  if (form === 'line') return words
  const acts = speaker.acts.filter((act) => !moment.said.slice(-ACT_MEMORY).some((line) => line.includes(act)))
  const showsAct = acts.length > 0 && !words.includes('（') && (form === 'long' || between(0, 1) < 0.65)
  const opening = showsAct ? `（${pick(acts)}）${words}` : words
  return form === 'long' ? [opening, tell(), tell(), ask()].filter(Boolean).join('\n\n') : opening
}

/** The first thing that a new friend says in the messenger. */
export const greetNewFriend = (agent: Agent): string =>
  speak({
    speaker: speakerOf(agent),
    self: agent.name,
    name: '',
    closeness: 'friend',
    hour: 12,
    occasion: 'befriended',
    said: [],
    seed: '',
  })
