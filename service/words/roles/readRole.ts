import type { Agent } from '../../world/records'
import { sentencesOf } from '../sentences'
import { readSpeaker, type Speaker, speakerOf } from '../speaker'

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

const SOMEBODY =
  /(?:[人者员师长手匠兵客娘孩哥姐弟妹友主探医婆爷伯叔姨生学桌徒女男官警灵仙妖鬼]|(?<![巴的])士|[公王弟骗撇厨孩]子|老板|掌柜|台柱|搭档|同事|邻居|伙计|恋人|看守|守卫|侍卫|公主|王子|将军|经理|司机|总裁|[画作专]家)$/
const DOES = /^(?:[会爱怕有不很总从每在想等找曾]|喜欢|讨厌|养|害怕|负责|以前)|[当做是]过?/
/** "从剑里醒来的少女" */
const FROM = /^(?:从|在|总|每|有|不|很|以前|曾).*的[^的]{1,4}$/
const isSomebody = (clause: string) => SOMEBODY.test(clause) && (!DOES.test(clause) || FROM.test(clause))
/** What goes on from the words before it can't stand alone. */
const LEANS = /^(?:然后|也|还|就|但|却|可|所以|而且|后来|结果|因为|只是|否则|不过)/
const AGE = /^[^，]{1,5}岁(?:，|$)/
const KIN =
  /^([^，]{1,5}[年月天]前)，?(丈夫|妻子|父亲|母亲|爸爸|妈妈|哥哥|姐姐|弟弟|妹妹|儿子|女儿|爷爷|奶奶|外公|外婆)/

/** "经历：在电台做过主播。" How somebody speaks is nothing that they say. */
const LABELS: readonly (readonly [label: RegExp, own: string | undefined])[] = [
  [/^(?:核心)?性格.{0,2}[：:]/, '的性格是'],
  [/^(?:身份|职业|工作|年龄)[：:]/, '是'],
  [/^(?:人生)?(?:经历|背景|过去|过往).{0,2}[：:]/, '以前'],
  [/^(?:现在|最|当前)?(?:想要?|目标|愿望|目的).{0,2}[：:]想?要?/, '想'],
  [/^(?:爱好|喜好|喜欢)[：:]/, '喜欢'],
  [/^(?:讨厌|不喜欢|雷区)[：:]/, '讨厌'],
  [/^(?:害怕|弱点|恐惧)[：:]/, '怕'],
  [/^(?:说话|语言|语气|口癖|口头禅|对话|外貌|外表|姓名|名字|性别).{0,4}[：:]/, undefined],
  [/^[^，。：:]{1,6}[：:]/, ''],
]

/** Authors don't say whom they tell of: "热心又冒失，闯了祸先笑。" */
function nameSubject(sentence: string, name: string): string {
  const words = sentence
    .trim()
    .replace(/(?<![。！？!?])$/, '。')
    .replace(/^[男女]性?，/, '')
  const label = LABELS.find(([sign]) => sign.test(words))
  if (label) {
    const [sign, own] = label
    if (own === undefined) return ''
    const rest = words.replace(sign, '').trim()
    return own ? `${name}${own}${rest}` : nameSubject(rest, name)
  }
  if ([name, '他', '她', '它', '你', '我'].some((subject) => words.startsWith(subject))) return words
  const [age = ''] = AGE.exec(words) ?? []
  // "三年前，她离开了家。"
  const rest = words.slice(age.length).replace(/^([^，]{1,5}[年月天]前)，[他她]/, '$1')
  if (KIN.test(rest)) return `${name}的${rest.replace(KIN, '$2$1')}`
  const [first = '', ...others] = rest.slice(0, -1).split('，')
  const isTitle = isSomebody(first) || /的[^，]*$/.test(others.findLast((clause) => SOMEBODY.test(clause)) ?? '')
  return `${name}${age}${isTitle ? '是' : ''}${rest}`
}
const nameSubjects = (text: string, name: string): string =>
  sentencesOf(text.replaceAll('；', '。'))
    .map((sentence) => nameSubject(sentence, name))
    .join('\n')

/** "我二十四岁，老家在海边。" answers two questions: each part comes before the whole. */
function splitParts(sentence: string): string[] {
  const [first = '', ...rest] = sentence.replace(/[。！？!?]+$/, '').split('，')
  // "我是做饭很香，也很容易着火的那位室友。"
  if (rest.length === 0 || (/^我(?:的性格)?是/.test(first) && !SOMEBODY.test(first))) return [sentence]
  const parts = [first, ...rest].filter((part) => part.length > 2 && !LEANS.test(part))
  return [...parts.map((part) => `${part.includes('我') ? '' : isSomebody(part) ? '我是' : '我'}${part}。`), sentence]
}

/** What a story's scene tells of somebody, as they would say it: "售票员苏禾一直在等一个人。" */
export function readOwnPart(sentence: string, name: string): string[] {
  const at = sentence.indexOf(name)
  const before = sentence.slice(0, Math.max(0, at)).split('，').at(-1) ?? ''
  const rest = sentence.slice(at + name.length).trim()
  return at < 0 || rest.length < 4 || (before && !SOMEBODY.test(before)) ? [] : [`我${rest.replaceAll(name, '我')}`]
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
