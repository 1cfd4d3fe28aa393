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
/** What both may have in mind: who speaks of a cat hears of a cat. */
const THINGS = /[猫狗鸟鱼海雨雪风花茶酒书琴歌星月灯梦面糖船车信画棋剑药伞冰云]/g
/** In these the same signs mean something else. */
const NO_THINGS =
  /[外里上下前后对当见方一]面|面[对前试]|星期|明星|相信|微信|信[号用息]|[个本上下]月|月底|花了|花钱|海鸥|风格|歌词/g
const thingsIn = (text: string): readonly string[] => text.replace(NO_THINGS, '').match(THINGS) ?? []

/** These stand in any question. */
const NO_TOPICS =
  /什么|怎么|[昨今明]天|[早晚]上|现在|时候|平时|一[个下样]|自己|知道|觉得|喜欢|相信|[\p{P}\s你我他她它们这那哪里吗呢么啊吧呀的了过是不有没会在也都还就很最想要能去为和跟]/gu
/** What a question is about, in pairs of signs. */
const topicsIn = (text: string): readonly string[] =>
  text
    .replace(NO_TOPICS, ' ')
    .split(' ')
    .flatMap((run) => Array.from(run.slice(1), (sign, place) => `${run[place]}${sign}`))

/** "可是我舍不得扔" is taken up as "你舍不得扔？"; what is long isn't said again. */
function takeUp(heard: string): string | undefined {
  const [last = ''] = heard.match(/[^，。！？…,.!?~～\s]+(?=[^，。！？…,.!?~～\s]*$)/) ?? []
  const told = last.replace(/^(可是?|但是?|不过|后来|然后|所以|而且|结果|因为|就)+/, '')
  const turned = told.replace(/[我你]/g, (sign) => (sign === '我' ? '你' : '我'))
  return turned.length >= 3 && turned.length <= 9 ? `${turned}？` : undefined
}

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
    if (occasion === 'clock' && moment.clock) return moment.clock
    if (occasion === 'nod') return begin()
    if (occasion === 'tells' || occasion === 'andYou')
      return `${answer(occasion) ?? ''}${tell() ?? repeatOldest(speaker.life) ?? ask() ?? ''}`
    const alike = speaker.life.filter((text) => thingsIn(text).some((thing) => things.includes(thing)))
    if (reading.isAsked && ASKING.includes(occasion)) {
      const topics = topicsIn(heard ?? '')
      const known = speaker.life.filter((text) => topics.some((topic) => text.includes(topic)))
      return choose(known) ?? choose(alike) ?? answer(occasion)
    }
    // whoever is told something asks on, or has something like it to tell
    const likeness = COMPARABLE.includes(occasion) && !speaker[occasion] ? choose(alike) : undefined
    if (likeness) return `${answer('listens') ?? ''}${likeness}`
    // after a few words more than that: who only nods soon seems to be elsewhere
    const wasShort = (moment.said.at(-1) ?? '').length < 14
    const question = occasion === 'statement' && wasShort ? answer('asksOn') : undefined
    return question ? `${takeUp(heard ?? '') ?? answer('listens') ?? ''}${question}` : answer(occasion)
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
