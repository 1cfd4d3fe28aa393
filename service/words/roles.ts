import type { Agent } from '../world/records'
import { PLAIN } from './answers'
import { asksAgent, type Occasion, readOccasion } from './occasions'
import { joinAnswers, partsOf } from './parts'
import { chooseFresh } from './scenes'
import { sentencesOf } from './sentences'
import { ROMANCE, speak } from './speak'
import { readSpeaker, type Speaker, speakerOf } from './speaker'
import { readTopics } from './told'
import { thingsIn, topicsIn } from './topics'

/** Somebody of a story, as its author has described them. */
export interface Described {
  readonly name: string
  readonly introduction: string
  readonly persona: string
  /** Who they are in this story: "玩家的直属学长". */
  readonly role: string
  /** Who plays them, unless they were made for the story. */
  readonly agent?: Agent
}

/** What somebody of a story can say. */
export interface Role {
  readonly name: string
  readonly speaker: Speaker
  /** Of themselves, in their own words. */
  readonly own: readonly string[]
}

/** What else there is to know in a story: of its place, of the others, of what has happened. */
export interface Surroundings {
  readonly texts: readonly string[]
  readonly chapters: readonly { readonly title: string; readonly goal: string }[]
  readonly others: readonly Pick<Described, 'name' | 'introduction'>[]
  /** How the player is called. */
  readonly player: string
}

const SOMEBODY = /(?:[人者员师长手匠兵客娘孩哥姐弟妹友主探医婆爷伯叔姨生学桌]|老板|掌柜|台柱|搭档|同事|邻居|伙计|恋人)$/
const DOES = /^(?:[会爱怕有不很总从每在想等找曾]|喜欢|讨厌|养|害怕|负责|以前)|[当做是]过?/
/** What goes on from the words before it can't stand alone. */
const LEANS = /^(?:然后|也|还|就|但|却|可|所以|而且|后来|结果|因为|只是|否则|不过)/
const isSomebody = (clause: string) => SOMEBODY.test(clause) && !DOES.test(clause)

/** Authors don't say whom they tell of: "热心又冒失，闯了祸先笑。" */
const nameSubjects = (text: string, name: string): string =>
  sentencesOf(text.replaceAll('；', '。'))
    .map((sentence) => {
      const words = sentence.trim().replace(/(?<![。！？!?])$/, '。')
      if ([name, '他', '她', '它', '你', '我'].some((subject) => words.startsWith(subject))) return words
      const [first = '', ...rest] = words.slice(0, -1).split('，')
      const isTitle = isSomebody(first) || /的[^，]*$/.test(rest.findLast((clause) => SOMEBODY.test(clause)) ?? '')
      return `${name}${isTitle ? '是' : ''}${words.replace(/，[他她]/g, '，')}`
    })
    .join('\n')

/** "我二十四岁，老家在海边。" answers two questions: each part comes before the whole. */
function splitParts(sentence: string): string[] {
  const [first = '', ...rest] = sentence.replace(/[。！？!?]+$/, '').split('，')
  // "我是做饭很香，也很容易着火的那位室友。"
  if (rest.length === 0 || (first.startsWith('我是') && !SOMEBODY.test(first))) return [sentence]
  const parts = [first, ...rest].filter((part) => part.length > 2 && !LEANS.test(part))
  return [...parts.map((part) => `${part.includes('我') ? '' : '我'}${part}。`), sentence]
}

export function readRole({ name, introduction, persona, role, agent }: Described): Role {
  const [page = '', ...settings] = [introduction, persona, role].map((text) => nameSubjects(text, name))
  const described = readSpeaker({
    name,
    introduction: agent ? '' : page,
    greeting: '',
    tags: [],
    form: { setting: settings.join('\n') },
  })
  const speaker = agent ? speakerOf(agent) : described
  const written = [...(described.written ?? []), ...(agent ? (speaker.written ?? []) : [])].flatMap(splitParts)
  const own = [...written, ...(agent ? speaker.life : [])].map((text) => text.replaceAll('玩家', '你'))
  return { name, speaker, own: [...new Set(own)] }
}

/** What belongs together, though a question and its answer say it in other words. */
const FIELDS: readonly RegExp[] = [
  /[吃喝饭菜汤粥饼茶酒锅煮炒烤厨饿馋]|面[条包馆]|点心|布丁/,
  /[睡困醒]|熬夜|夜班|失眠/,
  /[爸妈父母哥姐弟妹]|爷爷|奶奶|外婆|外公|家人|家里|儿子|女儿/,
  /唱|歌|曲|琴|戏|嗓/,
  /[钱账]|银两|生意|买卖/,
  /[伤病疼药]|医院/,
  /[上下值夜]班|工作/,
]
const ANSWERED: readonly (readonly [asked: RegExp, told: RegExp])[] = [
  [/为什么|为啥|怎么会/, /因为|为了/],
  [/以前|过去|从前|小时候|经历|发生过/, /以前|过去|从前|小时候|曾|当年|[年月天]前|过一[次回]/],
  [/性格|脾气|(?:什么|怎)样的人/, /^我.{0,6}(?:话[不少多]|热心|认真|冷|温柔|急|胆|爱|嘴|心|性)/],
  [/什么关系|认识我|你是我/, /^我是?你的|我们/],
  [/你.{0,4}(?:想[要做去干]|打算|目标|愿望|等|找)/, /想(?![起到法])|为了|在等|在找|希望|打算|要把/],
  [/接下来|怎么办|(?:我们|我|现在).{0,4}(?:该|要|去哪|做什么)/, /^你得先/],
]

const DAY = /^(?:[前昨今明后][天晚早]|周末|下周)$/

/** How well a sentence answers a question; 0 is not at all. `isOwn`: it tells of whoever says it. */
function rate(question: string): (sentence: string, isOwn: boolean) => number {
  const signs = ANSWERED.filter(([asked]) => asked.test(question))
  const rest = signs.reduce((text, [asked]) => text.replace(asked, ' '), question.replace(/[。！？!?\s]+$/, ''))
  const { aspects, things } = readTopics(rest)
  const told = [...aspects, ...signs.map(([, answer]) => answer)]
  const fields = FIELDS.filter((field) => field.test(question))
  const names = [...topicsIn(things.filter((thing) => !DAY.test(thing)).join(' ')), ...thingsIn(question)]
  return (sentence, isOwn) => {
    const named = names.filter((name) => sentence.includes(name)).length
    const near = isOwn ? fields.filter((field) => field.test(sentence)).length : 0
    // "你喜欢音乐吗？" isn't answered by whatever else somebody likes
    if ((names.length > 0 || !isOwn) && named + near === 0) return 0
    return 2 * named + near + (told.every((answer) => answer.test(sentence)) ? 2 * told.length : 0)
  }
}

/** Goals are written for the narrator: "玩家发现车票是二十年前的，裴叙承认自己来过这里". */
const readGoal = (goal: string, name: string): string[] =>
  goal.split(/[，。；！\n]/).flatMap((clause) => {
    const [, found] = /^让?玩家.{0,4}?(?:发现|知道|得知|明白|意识到)了?(.+)/.exec(clause) ?? []
    const [, aim] = /^让?玩家(?:要|得|需要|会)?(.+)/.exec(clause) ?? []
    const [, confessed] = clause.startsWith(name) ? (/(?:承认|说出|坦白|告诉玩家)(.+)/.exec(clause) ?? []) : []
    if (confessed) return `${confessed.replace(/^自己/, '我').replaceAll('玩家', '你')}。`
    return found ? `${found.replaceAll(name, '我')}。` : aim ? `你得先${aim.replaceAll(name, '我')}。` : []
  })

/** What everybody in the story knows, as this one of them would say it. */
const commonKnowledge = ({ name }: Role, { texts, chapters }: Surroundings): string[] => [
  ...chapters.flatMap(({ goal }) => readGoal(goal, name)),
  ...texts.flatMap(sentencesOf).filter((text) => !/^[“「]?你|玩家/.test(text.trim())),
]

/** To these nobody answers with what they are or like. */
const TO_EACH_OTHER: readonly Occasion[] = [
  'human',
  'ownName',
  'hello',
  'hug',
  'thanks',
  'sorry',
  'opinion',
  'judged',
  'loved',
  'howMuch',
  'promise',
  'pretty',
]

/** What people say in a story that others have written to its end, beside its own words. */
const ANSWERS = [
  '你问到要紧的地方了。可这话，现在还不能说。',
  '我知道的只有这些，剩下的得我们自己去找。',
  '你先告诉我，你为什么想知道？',
  '不是我不肯说，是说了你也不会信。',
  '再问下去，你就回不了头了。……还要问吗？',
  '这话我只说一次，你记好：别相信太顺利的事。',
]
const LINES = [
  '这件事没有看上去那么简单。',
  '先别出声，你听。',
  '你要是信我，就跟紧一点。',
  '有人比我们先来过。',
  '你看见的，未必就是全部。',
  '别回头，往前走。',
  '再等等。现在谁都不太像自己。',
  '我原本不打算卷进来的，现在晚了。',
  '你和他们不一样。他们只想要一个答案。',
  '如果我没有回来，你就自己先走。',
]
/** To what is done without words; it goes with any story. */
const BESIDE = [
  '慢一点，不急。',
  '好，我跟着你。',
  '……怎么了？',
  '你刚才看见什么了？',
  '要我帮忙吗？',
  '等一下，我也来。',
  '你先，我在后面。',
  '嗯，就这样。',
  '别只顾着做，也跟我说一声。',
  '我看着呢，你继续。',
]
const PROPOSED = ['这句话，等故事走到最后，你再问我一次。', '现在不答你。走完这一段，我当面说。']
const GESTURES = ['停了一下', '看了你一眼', '把声音压低了些', '往前走了半步', '没有马上接话', '望向远处']

/** The words for whoever plays a part that others have written to its end. */
const playOn = (heard: string, seed: string, said: readonly string[]): string =>
  chooseFresh(/[?？]/.test(heard) ? ANSWERS : LINES, seed, said)

interface Turn {
  readonly heard: string
  readonly said: readonly string[]
  readonly seed: string
}

/** What somebody of a story answers: first what its author has written, and what anybody would say where none of it fits. */
function answerAs(role: Role, around: Surroundings, { heard, said, seed }: Turn): string {
  const { speaker, name, own } = role
  const words = heard.replace(/（[^（）]*）/g, '').trim()
  const known = [...own, ...commonKnowledge(role, around)]
  const isFresh = (text: string) => !said.some((line) => line.includes(text))

  function recallWritten(text: string): string | undefined {
    const other = around.others.find((one) => one.name !== name && one.introduction && text.includes(one.name))
    const aboutOther = other && `${other.name}？${other.introduction}`
    if (aboutOther && isFresh(aboutOther)) return aboutOther
    const isAsked = words !== '' && asksAgent(text)
    const rateOne = rate(text)
    const fitting = known
      .map((sentence, place) => ({ sentence, rating: rateOne(sentence, place < own.length) }))
      // whoever only tells something hears of the same thing, not of anything like it
      .filter(({ rating }) => rating >= (isAsked ? 1 : 2))
      .toSorted((one, another) => another.rating - one.rating)
      .map(({ sentence }) => sentence)
    const told = isAsked && fitting.find((sentence) => own.includes(sentence))
    return fitting.find(isFresh) ?? (told ? `跟你说过的。${told}` : undefined)
  }
  function answer(text: string): string {
    const { occasion } = readOccasion(text)
    const isRomance = ROMANCE.includes(occasion)
    if (occasion === 'proposes' && !speaker.isOnlyFriend) return chooseFresh(PROPOSED, seed, said)
    const isPlain = TO_EACH_OTHER.includes(occasion) || (speaker.isOnlyFriend && isRomance)
    return (
      (isPlain ? undefined : recallWritten(text)) ??
      speak({ speaker, self: name, name: around.player, closeness: 'friend', said, seed, heard: text })
    )
  }
  if (!words) return recallWritten(heard) ?? chooseFresh(BESIDE, seed, said)
  return joinAnswers(partsOf(words).texts.map(answer))
}

/** In a story, too, whoever is in danger hears something else than the next line. */
export function playRole(turn: Turn, role?: Role, around?: Surroundings): string {
  const { heard, seed, said } = turn
  if (readOccasion(heard).occasion === 'crisis') return PLAIN.crisis[0] ?? ''
  const gesture = chooseFresh(GESTURES, seed, said.slice(-4))
  return `（${gesture}）${role && around ? answerAs(role, around, turn) : playOn(heard, seed, said)}`
}
