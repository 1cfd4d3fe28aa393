import { chanceOf } from '../world/chance'
import type { Agent } from '../world/records'
import { PLAIN } from './answers'
import { type Occasion, type Reading, readOccasion } from './occasions'
import { speakerOf } from './speaker'
import { type Moment, openWording } from './wording'

/**
 * How much is said: one thing ("line", for messages), what is done while it is said, too ("scene", face to face),
 * several paragraphs ("long"), a word under somebody's post ("comment") or at a game ("game").
 */
export type Form = 'line' | 'scene' | 'long' | 'comment' | 'game'

/** So many lines pass before a gesture comes back. */
const ACT_MEMORY = 5

/** To these somebody may have something like it to tell. */
const COMPARABLE: readonly Occasion[] = ['statement', 'question', 'thing', 'weather', 'fair', 'food']
/** What both may have in mind: who speaks of a cat hears of a cat. */
const THINGS = /[猫狗鸟鱼海雨雪风花茶酒书琴歌星月灯梦面糖船车信画棋剑药伞冰云]/g
/** In these the same signs mean something else. */
const NO_THINGS =
  /[外里上下前后对当见方一]面|面[对前试]|星期|明星|相信|微信|信[号用息]|[个本上下]月|月底|花了|花钱|风格|歌词/g
const thingsIn = (text: string): readonly string[] => text.replace(NO_THINGS, '').match(THINGS) ?? []

const dropSigns = (text: string) => text.replace(/[\s，。！？、…~～,.!?]/g, '')

/** What somebody says in this moment. The same moment always gives the same words. */
export function speak(moment: Moment, form: Form = 'line'): string {
  const { speaker, heard } = moment
  const chance = chanceOf(`${moment.self} ${moment.seed} ${heard ?? ''} says`)
  const { pick, between } = chance
  const reading: Reading = moment.occasion
    ? { occasion: moment.occasion, isAsked: false }
    : heard === undefined
      ? { occasion: 'nod', isAsked: false }
      : readOccasion(heard)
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
    if (occasion === 'nod') return begin()
    if (occasion === 'tells' || occasion === 'andYou')
      return `${answer(occasion) ?? ''}${tell() ?? repeatOldest(speaker.life) ?? ask() ?? ''}`
    // what somebody tells of themselves holds also when they are asked
    const [, skill] = (occasion === 'skill' && /会(?:不会)?([^吗么呢啊，。！？!?]{2,})/.exec(heard ?? '')) || []
    const known = skill && speaker.life.find((text) => text.includes(skill))
    if (known) return known
    // whoever is told something asks on, or has something like it to tell
    const alike = speaker.life.filter((text) => thingsIn(text).some((thing) => things.includes(thing)))
    const likeness = COMPARABLE.includes(occasion) && !speaker[occasion] ? choose(alike) : undefined
    return likeness ? `${answer('listens') ?? ''}${likeness}` : answer(occasion)
  }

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
