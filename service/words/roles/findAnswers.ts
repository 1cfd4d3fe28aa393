import { readTopics } from '../told'
import { thingsIn, topicsIn } from '../topics'

const KIN = /[爸妈]妈?|父亲|母亲|[哥姐弟妹]{1,2}|爷爷|奶奶|外婆|外公|儿子|女儿|丈夫|妻子/g

/** What belongs together, though a question and its answer say it in other words. */
const FIELDS: readonly RegExp[] = [
  /[吃喝饭菜汤粥饼茶酒锅煮炒烤厨饿馋]|面[条馆]|[拌汤拉炒]面|点心|布丁/,
  /[睡困醒]|熬夜|夜班|失眠/,
  /(?<!你的?)(?:[爸妈父母哥姐弟妹]|爷爷|奶奶|外婆|外公|家人|家里|儿子|女儿|丈夫|妻子)/,
  /唱|歌|曲|琴|戏|嗓/,
  /[钱账欠债]|银两|[百千]万|生意|买卖/,
  /[伤病疼药]|医院/,
  /[上下值夜]班|工作/,
  /手(?![艺机册工脚])|手指|[疤腿脸]|眼睛/,
  /[开关]门|营业|起床|打烊/,
  /船|渡轮|水手|出海/,
]
/** How the same is asked and told: more of it stands in `told.ts`. */
const SIGNS: readonly (readonly [asked: RegExp, told: RegExp])[] = [
  [/是?[做干]什么的|什么工作|职业|在哪.{0,2}(?:工作|上班)/, /^我(?:以前)?是(?!你)|[当做]|工作|上班/],
  [/以前|过去|从前|小时候|经历|发生过/, /以前|过去|从前|小时候|曾|当年|[年月天]前|过一[次回]|退休/],
  [/性格|脾气|(?:什么|怎)样的人/, /^我.{0,6}(?:话[不少多]|热心|认真|冷|温柔|急|胆|爱|嘴|心|性)/],
  [/什么关系|认识我|你是我/, /^我是?你的|^我是.*你|我们/],
  [/你.{0,4}(?:想[要做去干]|打算|目标|愿望|等|找)/, /想(?![起到法])|为了|在等|在找|希望|打算|要把/],
  [/里面?(?:都|还)?(?:装|放|藏|写|是|有)[^，。]{0,4}什么(?:东西)?/, /(?<![家心这那])里面?(?:装|放|藏|写|是|有)/],
  [/[有卖]什么.{0,2}吃的?|吃点?什么|招牌|拿手/, /拿手|招牌[是菜面]/],
  [/接下来|怎么办|(?:我们|我|现在).{0,4}(?:该|要|去哪|做什么)/, /^你得先/],
]
/** "我丈夫以前也是船长" tells of somebody else. */
const OF_KIN = new RegExp(`^我的?(?:${KIN.source})`)
/** "箱子" is asked about where a "行李箱" was told of. */
const VESSEL = /^([箱盒袋瓶罐柜])子$/
const WHY = /为什么|为啥|怎么会/
const REASON = /因为|(?<!不是)为了|想(?![起到法])/
const DAY = /^(?:[前昨今明后][天晚早]|周末|下周)$/

/** How well a sentence answers a question; 0 is not at all. `isOwn`: it tells of whoever says it. */
function rate(question: string, isStrict: boolean): (sentence: string, isOwn: boolean) => number {
  const asksWhy = WHY.test(question)
  const signs = SIGNS.filter(([asked]) => asked.test(question))
  const rest = signs.reduce(
    (text, [asked]) => text.replace(asked, ' '),
    question.replace(/[。！？!?\s]+$/, '').replace(WHY, ' '),
  )
  const { aspects, things } = readTopics(rest)
  const told = [...aspects, ...signs.map(([, answer]) => answer)]
  // "你家里有谁？" asks for what they tell of "我外婆"
  const fields = FIELDS.filter((field) => field.test(question.replaceAll('你', '')))
  const asksOfKin = /[谁家]/.test(question) || question.search(KIN) >= 0
  const topics = topicsIn(things.filter((thing) => !DAY.test(thing)).join(' '))
  // "面包" names one thing, though "面" is another
  const others = [...thingsIn(question), ...(question.match(KIN) ?? [])]
  const names = [...topics, ...others.filter((one) => !topics.some((topic) => topic.includes(one)))].map((name) =>
    name.replace(VESSEL, '$1'),
  )
  return (sentence, isOwn) => {
    // what was asked about is no reason for it
    if (asksWhy && !REASON.test(sentence)) return 0
    if (OF_KIN.test(sentence) && !asksOfKin) return 0
    const named = names.filter((name) => sentence.includes(name)).length
    if (isStrict) return named < 2 ? 0 : named
    const near = isOwn ? fields.filter((field) => field.test(sentence)).length : 0
    // "你喜欢音乐吗？" isn't answered by whatever else somebody likes
    if ((names.length > 0 || !isOwn) && named + near === 0) return 0
    return 2 * named + near + (told.every((answer) => answer.test(sentence)) ? 2 * told.length : 0)
  }
}

/**
 * Those that answer best: first of what somebody tells of themselves, then of all else they know. `isStrict`: only what
 * names two things of the question, and not anything like it.
 */
export function findAnswers(question: string, own: readonly string[], known: readonly string[], isStrict = false) {
  const rateOne = rate(question, isStrict)
  const rated = [
    ...own.map((text) => ({ text, rating: rateOne(text, true) })),
    ...known.map((text) => ({ text, rating: rateOne(text, false) })),
  ]
  const best = Math.max(1, ...rated.map(({ rating }) => rating))
  return rated.filter(({ rating }) => rating === best).map(({ text }) => text)
}
