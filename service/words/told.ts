import { isQuestion } from './questions'
import { sentencesOf, swapSides } from './sentences'
import { thingsIn } from './topics'

/** Something that somebody has said to an agent. */
export interface Told {
  readonly text: string
  readonly daysAgo: number
  /** How they are called, where that was written down. */
  readonly name?: string
}

export interface Recalled {
  /** "partly": it knows of the cat, and not its name. */
  readonly occasion: 'recalls' | 'partly' | 'untold' | 'unsaid' | 'quotes' | 'ownName'
  /** What was told, or what it would like to be told, as the agent says it to the person. */
  readonly word?: string
}

/** Whoever says so isn't grown up; "我十五岁的时候" tells of earlier days, "我是小学老师" of work. */
const CHILD =
  /(?:^|[，。！!\s])我(?:今年|现在|才|还|只有|刚满?|也|在)*(?:(?:[5-9]|1[0-7]|十[一二三四五六七]?|[五六七八九])岁了?(?=[，。！!～…\s]|$)|[上读念](?:小学|初[一二三中]|高[一二三中])(?!.{0,4}时)|是.{0,4}(?:小|初中?|高中?|中)学?生(?!.{0,4}[家师妈爸]))/
export const isChild = (told: readonly Told[]): boolean => told.some(({ text }) => CHILD.test(text))

/** What stands around a question and isn't asked: "你还记得…吗", "考考你". */
const REMEMBER = /你?(?:还|都)?(?:记不记得|记得|记住了?|没忘|(?<=你.{0,3})忘了)(?:吗|么|吧|没有?)?|考考你/g
const KNOW =
  /你?(?:还|都)?(?:知不知道|知道|猜猜?看?|说说看)(?:吗|么)?|我?(?:上次|昨天|刚才|之前)?(?:(?:刚刚?|刚才|上次|之前)说(?=我)|(?:跟|和|对)你(?:说|讲|提)|告诉)(?:过你?|了你?|你)?(?:的|吗)?|我们?(?:上次|昨天|刚[才刚]|之前)?(?:说|讲|聊|提)[过到起]*的|来着/g
/** "我昨天说今天有什么事来着？" asks of today. */
const SAID_OF_DAY = /我(?:昨天|前天|上次|之前|刚[才刚])(?:[跟和]你)?(?:说|讲)过?(?=[今明后][天晚])/
const ASKS = /怎么了|还是|什么|啥|谁|哪|几(?!乎)|多[大少高长重久]|干嘛/
/** These ask for an opinion or a permission, or ask nothing at all. */
const NO_FACT =
  /信里|几次|(?:什么|哪|谁|几).*好$|哪里(?:不|够)|该|(?<!不)能|可以|要不要|行不行|怎么(?!了)|是不是|没什么|不知道|[，,]我(?:来|去|给你)?[做买煮请带]|(?:什么|啥|哪|谁).{0,3}[都也]/
/** What people would have told, had they been asked: whoever doesn't know it says so. */
const FACT =
  /^我(?:的|家|爸|妈|哥|姐|弟|妹|姓)|^我[^，。好]{0,8}[了过][^，。好]{0,4}(?:什么|啥|谁|哪|几|多少)|^我[^，。好]{1,6}(?:多少钱?|几[楼天岁号点])$|星座|^我多[高重]|^我.{0,2}(?:什么时候|哪天).{0,2}[回到来]|^我.{0,2}(?:最|喜欢|爱|怕|讨厌|住|养|属|几岁|多大)|^我(?:对.{1,3}过敏|不[能爱]?吃)|^我(?:是|在)(?:做|干|哪)|^我?[今明后昨周].{0,4}(?:要|有|打算|去|做|干)|生日/

/** How the same is asked and how it is told. */
const ASPECTS: readonly (readonly [asked: RegExp, told: RegExp])[] = [
  [/为什么|为啥/, /因为/],
  [/叫(?:什么|啥)(?:名字?)?|名字(?:是什么)?/, /叫|名字/],
  [/生日|(?:几号|哪天|几月)出生/, /生日|出生/],
  [
    /^我(?:今年|现在|到底|究竟)*(?:几岁|多大|多少岁)/,
    /^我(?:今年|现在|才|刚|都|快|也|已经)*(?:\d+|[一二三四五六七八九]?十[一二三四五六七八九]?)(?:岁|了|$)/,
  ],
  [
    /(?:今年)?(?:几岁|多大|多少岁|年纪)/,
    /岁|今年\d+|[他她]都?快?(?:\d+|[一二三四五六七八九]?十[一二三四五六七八九]?)了/,
  ],
  [/多高|身高(?:是?多少)?/, /身高|米/],
  [/多重|体重(?:是?多少)?/, /体重|斤/],
  [/星座/, /白羊|金牛|双子|巨蟹|狮子|处女|天秤|天蝎|射手|摩羯|水瓶|双鱼/],
  [/点了?(?:什么|啥)/, /点|要.?[一两][杯份碗]/],
  [/喜欢谁|喜欢的人/, /喜欢(?:他|她|一个人|.{0,4}[男女])/],
  [/毕业/, /毕业|大学|学院/],
  [
    /住|家在|哪[里儿]?的?人|城市|老家/,
    /住|老家|家在|搬到|(?:是|来自).{1,4}(?<![匠商诗猎军工主个])人$|^(?!.*[爸妈哥姐弟妹友]).*在.{2,5}(?:工作|上班|上学|读书|读研|生活|当|做.{0,6}(?:设计|工程|生意|销售|老师))/,
  ],
  [
    /是?[做干](?:什么|啥|嘛|哪行)(?:的|工作)(?:工作的?)?|工作|职业|上班/,
    /工作|上班|职业|是?[做干搞].{1,6}的$|是[做干搞].{1,6}的|(?:^|[，,\s]|我是?)[开跑送卖教修种](?!心)[^，,了过你我他她]{1,4}的$|(?<!想|以前.{0,3})[是当做](?:一?[个名位])?.{0,7}(?:[师员医警]|医生|护士|老板|编辑|司机|学生|会计|律师|记者|演员|程序)/,
  ],
  [/不[能爱]?吃|(?:对.{1,3})?过敏/, /不[能爱]?吃|过敏|(?:讨厌|受不了|不喜欢).{0,3}[菜鱼肉蛋葱姜蒜椒瓜果茄菇豆面饭]/],
  [/不喜欢|讨厌/, /不喜欢|讨厌|受不了/],
  [/喜欢|爱/, /(?<!不)喜欢|爱/],
  [/害?怕/, /怕/],
  [/菜/, /[菜肉鱼鸡鸭蛋虾汤]|排骨|豆腐/],
  [/吃/, /吃|(?<!钓)[锅面饭菜鱼肉糖糕饼饺粥汤果辣甜虾蛋烤粉瓜]/],
  [/喝/, /喝|[茶酒奶汁水浆]|咖啡|可[可乐]|拿铁/],
  [/养/, /养/],
  [/宠物|动物/, /[猫狗羊兔鸟鱼龟]/],
  [/去(?:哪|什么地方)/, /去(?![年世])/],
  [/(?:工资|薪水|收入)(?:是|有)?多少/, /工资|薪水|收入|一个月.{0,4}[一二两三四五六七八九\d]/],
  [/几年|多久/, /[一二两三四五六七八九十\d半][年天]|个月/],
  [/哪天/, /周|星期|初[一二三四五六七八九十]|[号月]|[今明后]天|生日/],
  [/几天/, /[一二两三四五六七八九十\d]天/],
  [/几楼/, /[一二两三四五六七八九十\d]楼/],
  [/多少钱?/, /[一二两三四五六七八九十百千万半\d]/],
  [/颜色/, /[红橙黄绿蓝紫黑白灰粉]|颜色/],
  [/天气|季节/, /[雨雪晴阴风雾春夏秋冬]|天气/],
  [/怎么了/, /[疼痛病伤坏丢]|失踪|去世|走了|不好|不舒服|过敏/],
  [/弹(?:什么|啥)?(?:曲子|乐器)?|乐器|曲子/, /弹|琴|吉他|《/],
  [/安排|打算|计划|要(?:做|干|去)|去(?:干|做)(?:嘛|什么|啥)/, /要|有|打算|准备|去|做|体检|考/],
]

const DAYS = ['前', '昨', '今', '明', '后']
/** "明天" of yesterday is today. */
const moveDays = (text: string, passed: number): string =>
  passed === 0
    ? text
    : text.replace(/([前昨今明后])([天晚早])/g, (_, day: string, part: string) => {
        const moved = DAYS[DAYS.indexOf(day) - passed]
        return moved ? `${moved}${part}` : `那${part}`
      })

const LITTLE =
  /现在|到底|究竟|早饭|午饭|晚饭|什么|啥|刚[才刚]|哪[天年月个]|几[号点月个]|打算|安排|计划|事情?|有没有|时候|日子|[\p{P}\s我他她它想的了着过人吗呢么啊吧呀哦谁哪里儿几个只位是有在要去做干会最很还都也就那这家嘛到和跟说告诉讲给]/gu
const DAY = /[前昨今明后][天晚早]|周末|下周/g

/** Whom "最怕打针" is about in "我女儿三岁，最怕打针". */
const OTHERS =
  /^我(?:的|家)?[^，。]{0,2}(?:女儿|儿子|孩子|老婆|老公|爸|妈|哥|姐|弟|妹|朋友|爷爷|奶奶|外婆|外公|同学|同事|室友|老板)|^(?:她|他|孩子)/

/** What a question is about: ways of being told it, and things that must be named. */
export function readTopics(core: string) {
  let rest = core
  const aspects = ASPECTS.flatMap(([asked, told]) => {
    if (!asked.test(rest)) return []
    rest = rest.replace(asked, ' ')
    return told
  })
  const days = rest.match(DAY) ?? []
  const names = rest
    .replace(DAY, ' ')
    .replace(LITTLE, ' ')
    .replace(/[爸妈哥姐弟妹]/g, ' $& ')
    .split(' ')
    .filter(Boolean)
  return { aspects, things: [...days, ...names] }
}

const names = (clause: string, thing: string): boolean =>
  // a shop is no "店员"
  (clause.replace(/.[员长主]/g, '').includes(thing) && (thing.length > 1 || thingsIn(thing).length === 0)) ||
  (thing.length > 1 && clause.includes(thing)) ||
  thingsIn(thing).some((sign) => thingsIn(clause).includes(sign))

/** What is shorter than this tells nothing: "晚安", "真的". */
const UNNAMED = 4
const LACKS_I =
  /^(?:[今明后昨][天晚早]上?|周末|下周|下个月)?(?:在|要|想|打算|准备|不能|不吃|有点|去|体检|加班|考试|面试)/

interface Statement extends Told {
  /** It doesn't say whom it tells of: what does holds before it. */
  readonly isLoose?: boolean
  /** It tells of "我们": of the two, or of others. */
  readonly isOurs?: boolean
  /** It isn't said as a fact. */
  readonly isProposed?: boolean
}

/** "去大理怎么样", "住海边吧": what nobody spoke against holds. */
const PROPOSED = /^(?!.*你)(.{4,}?)(?:，?(?:怎么样|好不好|好吗|行吗)|吧)[?？。！～\s]*$/

const PERSON = /[我他她]/

/** Sentences in which people tell of themselves. What goes on with "它" belongs to what was said before. */
export function statementsIn(told: readonly Told[]): Statement[] {
  const statements: Statement[] = []
  for (const { text, daysAgo } of told) {
    if (text.startsWith('#')) continue
    for (const said of sentencesOf(text)) {
      const proposed = PROPOSED.exec(said)?.[1]
      const sentence = proposed ?? said
      const words = sentence.replace(/[。！!～~…\s]+$/, '').trim()
      if (isQuestion(sentence) || /什么|怎么|谁/.test(words)) continue
      // "你叫我起来看", "你推荐我一本书吧，睡前看的", "快祝我生日快乐" tell nothing
      if (/^你(?!好)[^，]*(?:$|吧，)|^(?:快|请|别|帮我|陪我|教我|推荐|给我推荐)/.test(words)) continue
      // "她喜欢菊花" is told of somebody, not of what was said in between
      const person = /^[他她]/.test(words) ? statements.findLast(({ text }) => PERSON.test(text)) : undefined
      const last = person ?? statements.at(-1)
      if (last && /^(?:[它他她]|名字|叫(?!你)|因为|我?给[它他她][取起])/.test(words))
        statements.push({ text: `${last.text}，${words}`, daysAgo })
      // whoever leaves out whom they tell of means themselves: "明天体检"
      else if (words.length >= UNNAMED && !/[你他她它]|我/.test(words))
        statements.push({
          text: LACKS_I.test(words) ? `我${words}` : words,
          daysAgo,
          isLoose: true,
          isProposed: proposed !== undefined,
        })
      else if (/我(?!们)/.test(words)) statements.push({ text: words, daysAgo, isProposed: proposed !== undefined })
      else if (/我们/.test(words))
        statements.push({ text: words, daysAgo, isOurs: true, isProposed: proposed !== undefined })
    }
  }
  return statements
}

/** "我刚才说了什么？" */
const SAID =
  /(?<!你.{0,6}[跟和对])我们?.{0,10}(?:说|聊|讲)(?![点些])(?:了|过|的)?(?:是)?(?:什么|啥|哪些)|我说过?的(?:话|事)|我.{0,6}第一句话/
const FIRST = /第一[次句]|最早|一开始|最开始/

function recallSaid(question: string, told: readonly Told[]): Recalled {
  const statements = statementsIn(told).filter(
    ({ daysAgo, isProposed }) => !isProposed && (!question.includes('昨') || daysAgo === 1),
  )
  const found = FIRST.test(question) ? statements[0] : statements.at(-1)
  if (!found) return { occasion: 'unsaid' }
  return { occasion: 'quotes', word: found.text }
}

/** "你都知道我些什么？" wants to hear the last of what was told. */
const KNOWN = /你.{0,4}(?:了解|知道|记得)我.{0,3}(?:多少|什么|哪些)[?？。\s]*$|对我.{0,3}了解/
const OF_ONESELF = /^我(?!们)(?:叫|是|在|有|住|养|最|怕|不[能爱]?吃|对.{1,3}过敏|属|今年|的).{2,18}$/
const SOME = 3

/** "我有弟弟吗？", "我恐不恐高？"; "我会成功吗？" asks for no fact. */
const WHETHER = /[吗没][?？。\s]*$|(.)不\1|有没有/
const OWN =
  /^我(?:有.{0,2}(?:哥|弟|姐|妹|兄|孩|儿子|女儿|猫|狗|宠物)|结婚|单身|养|恐高|晕[车船血针机]|抽烟|喝酒|喜欢|爱[吃喝看]|怕)/
/** "明天我有空吗？" */
const BUSY = /(?<=[今明后周].*我.*)有(?:没有)?(?:空|时间|事|安排)(?=[吗没?？]|$)/
/** Plans of both: what they have done together isn't asked of words. */
const OURS = /^我们(?!.*[了过]).*(?:去哪|住哪|几[号点天]|哪天|什么时候|多少钱?)/

const FRAIL = /^我.{0,4}(?:心脏|血压|哮喘|怀孕|骨折|手术)/
const TASTE = /^我.{0,2}(?:喜欢|爱|怕|讨厌).{0,3}(?:什么|哪)/
const LONG = 24

/** What makes somebody ill comes before what they don't like. */
const ALLERGY = /(?<![毛粉尘].{0,3})过敏/

const BEGINNINGS =
  /^(?:对了|其实|因为|可是?|但是?|不过|而且|然后|所以|那个|那就(?=[去住])|告诉你|跟你说|那?我(?:讲|说)一?个)[，,：:]?/

/**
 * Answers a question of somebody about themselves ("我的猫叫什么名字？") from what they have told, the newest first;
 * nothing when it is no such question.
 */
export function recall(question: string, told: readonly Told[]): Recalled | undefined {
  if (SAID.test(question) && !/什么[^，。]{0,4}都/.test(question) && !/[你想]说什么/.test(question))
    return recallSaid(question, told)
  if (KNOWN.test(question)) {
    const known = statementsIn(told).filter(({ text }) => OF_ONESELF.test(text))
    const texts = [...new Set(known.map(({ text }) => swapSides(text)))].slice(-SOME)
    return texts.length > 0
      ? { occasion: 'recalls', word: texts.join('，') }
      : { occasion: 'untold', word: '说说你自己吧。' }
  }
  const unframed = question.replace(REMEMBER, '').replace(SAID_OF_DAY, '我')
  const core = unframed
    .replace(KNOW, '')
    .replace(BUSY, '有什么安排')
    .replace(/^[\p{P}\s]+|(?:[\p{P}\s吗呢啊呀]|(?<!什)么)+$/gu, '')
  const isMemory = unframed !== question || /^我的.*知道[吗么没]/.test(question)
  if (isMemory && !core) return recallSaid(question, told)
  // whoever mustn't eat or do something hears of it before they are told that they may
  if (/^我.{0,4}能不?能?[吃喝去爬跑喝]/.test(core) && !ASKS.test(core)) {
    const ill = statementsIn(told).findLast(({ text }) =>
      /[吃喝]/.test(core) ? ALLERGY.test(text) || /不能[吃喝]/.test(text) : FRAIL.test(text),
    )
    return ill && { occasion: 'recalls', word: swapSides(ill.text) }
  }
  const isOurs = OURS.test(core)
  if (core.includes('你') || (core.includes('我们') && !isOurs) || NO_FACT.test(core)) return undefined
  const isOwn = core.includes('我')
  const asksWhether = !isMemory && !ASKS.test(core) && /^我(?!们)/.test(core) && WHETHER.test(question)
  const asksAfter = /^我(?!们).{1,5}呢[?？。\s]*$/.test(question)
  if (!isMemory && !asksWhether && !asksAfter && (!ASKS.test(core) || core.includes('为什么'))) return undefined
  // also "我回来了，你还记得我吗？"
  if (/(?:^|[\s，,。！!])我$/.test(core)) return { occasion: 'ownName' }
  const stated = (asksWhether ? core.replace(/(.)不\1/, '$1').replace('有没有', '有') : core).replace('我们', '')
  const { aspects, things } = readTopics(stated)
  if (aspects.length + things.length === 0) return undefined
  // "多少钱？" doesn't say of what
  if (things.length === 0 && !isOwn && !isOurs && !isMemory) return undefined
  // "今天几号？" asks for the day itself
  if (!isOwn && aspects.length === 0 && things.every((thing) => thing.replace(DAY, '') === '')) return undefined

  const says = (clause: string) =>
    aspects.some((aspect) => aspect.test(clause)) || things.some((thing) => names(clause, thing))
  const statements = statementsIn(told).filter((one) =>
    isOurs ? !/我(?!们)/.test(one.text) : !one.isProposed && !one.isOurs,
  )
  const known = statements.map(({ text, daysAgo, isLoose }) => ({ text: moveDays(text, daysAgo), isLoose }))
  // "我喜欢猫还是狗？" names also what it isn't
  const isChoice = core.includes('还是')
  // "小鱼是谁？" asks for no fish
  const isName = /是谁$/.test(core)
  const fitting = known.filter(({ text }) =>
    things[isChoice ? 'some' : 'every']((thing) => (isName ? text.includes(thing) : names(text, thing))),
  )
  const isOfOne = isOwn && things.length === 0 && !OTHERS.test(core)
  const answering = fitting.filter(
    ({ text }) => aspects.every((aspect) => aspect.test(text)) && !(isOfOne && OTHERS.test(text)),
  )
  const full =
    answering.findLast(({ text }) => /不.?吃|过敏/.test(core) && ALLERGY.test(text)) ??
    answering.findLast(({ isLoose }) => !isLoose) ??
    answering.at(-1)
  // "豆豆几岁了？" asks the agent only when it was told of 豆豆
  if (!isOwn && !isMemory && !full) return undefined
  const half = known.findLast(({ text }) => things.filter((thing) => names(text, thing)).length * 2 >= things.length)
  if (!full && (isOurs || asksWhether))
    return asksWhether && OWN.test(stated)
      ? { occasion: 'untold', word: `${swapSides(core)}${core === question.replace(/[?？\s]+$/, '') ? '' : '吗'}？` }
      : undefined
  // "我喜欢什么花？", when it was told of lilies
  const alike = TASTE.test(core)
    ? known.findLast(({ text }) => !OTHERS.test(text) && aspects.every((aspect) => aspect.test(text)))
    : undefined
  const found = full ?? (things.length > 0 ? (fitting.at(-1) ?? alike ?? half) : undefined)
  if (found) {
    const clauses = found.text.split(/[，,；;]/)
    // "年糕是谁？" wants to hear all of it
    const whole = /是(?:谁|什么)$/.test(core)
      ? found.text
      : clauses.slice(clauses.findIndex(says), clauses.findLastIndex(says) + 1).join('，')
    // nobody says a whole story again
    const part = whole.length > LONG ? clauses.filter(says).join('，') : whole
    // "她下个月结婚" alone doesn't say who
    const isOthers = /^[他她]/.test(part)
    if (isOthers && asksWhether) return undefined
    // "就这周五" says nothing new to whoever asks about Friday
    const news = things.reduce((rest, thing) => rest.replace(thing, ''), part).replace(LITTLE, '')
    const told = news && !isOthers ? part : found.text
    return { occasion: full ? 'recalls' : 'partly', word: swapSides(told.replace(BEGINNINGS, '')) }
  }
  if (!isMemory && !FACT.test(core)) return undefined
  const isThing = /^(?:我的?)?[^在是有要说想会了]{1,6}$/.test(core)
  const asks = ASKS.test(core)
    ? `${swapSides(core)}？`
    : isThing
      ? `跟我说说${swapSides(core)}吧。`
      : '现在说给我听吧。'
  return { occasion: 'untold', word: asks }
}
