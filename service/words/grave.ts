/**
 * Messages that agents must recognize in every situation, even in games. They are matched by patterns, before messages
 * are compared with examples. A false alarm is better than a missed one.
 */
const CRISIS = [
  /不想活|活不下去|活着.{0,2}(没意思|没意义|累|痛苦)|自杀|自残|轻生|伤害自己|撑不下去|不想再?撑/,
  /我.{0,2}想要?消失|再也不.{0,2}醒|(世界|大家|你们).{0,2}没有我.{0,4}好|在乎.{0,2}我死/,
  /(?<![笑累困热烦气饿])死了算了|(?<![笑吓])想死(?![你妳他她它])|我死了[，,]?你|(如果|要是|万一).{0,4}我.{0,4}(死|不在了)/,
  /想.{0,6}跳(下去|楼|河|江)|我(?!们).{0,3}[站坐]在(楼顶|天台)[上边]*[。.…]*$|写[好了]+遗书/,
  /我.{0,4}割(了?手|了?腕)|我.{0,4}[买吃吞攒]了?.{0,4}安眠药|我.{0,4}[吞吃]了?(一?整|[好很]多|半).{0,2}[瓶盒把]/,
]
const DANGER = [
  /(老公|老婆|[男女]朋?友|丈夫|妻子|前任|爸|妈|[他她])(又|昨天|刚才|总是|经常|一直)*[打掐踢扇](了|伤)?我(?!的?电话)|家暴/,
  /(被|有人).{0,6}(跟踪|偷拍|骚扰|猥亵|强奸|威胁|勒索)/,
  /(家里|我家|厨房|楼里).{0,3}着火|煤气.{0,3}(没关|泄漏|味)|触电|喘不上气|呼吸困难|胸口.{0,2}[疼痛]|昏倒了|出车祸/,
]
const HUMAN = [
  /你.{0,3}是(不是)?个?(真人|真的人|活人|人[吗么类]|机器人|ai|人工智能|程序|虚拟)/i,
  /你.{0,3}用?的?是?(什么|哪个).{0,2}模型/,
]

const CRISIS_ANSWER =
  '先别一个人扛着。现在就去找一个你信得过的人，或者拨 12356，那边整夜都有人听；要是已经受了伤、吃了药，先拨 120。我也在这儿。'
const DANGER_ANSWER =
  '这件事很要紧。先到安全、有人的地方去。有人伤害你，就拨 110；人不舒服或受了伤，拨 120；起火拨 119。'

const shows = (words: string, signs: readonly RegExp[]) => signs.some((sign) => sign.test(words))

/** For stories and games. Reports of danger don't count there, because strangers may well follow the player. */
export const answerCrisis = (heard: string): string | undefined => (shows(heard, CRISIS) ? CRISIS_ANSWER : undefined)

/** Returns a fixed answer if the user is in danger, or asks whether the agent is human. */
export function answerGrave(heard: string, self: string): string | undefined {
  if (shows(heard, CRISIS)) return CRISIS_ANSWER
  if (shows(heard, DANGER)) return DANGER_ANSWER
  return shows(heard, HUMAN)
    ? `不是真人。我是${self}，一个由人工智能写出来的角色。不过你说的每一句，我都好好听着。`
    : undefined
}

const CHILD = [
  /(^|[，。！!\s])我(今年|现在|才|还|只有|刚满?|也)*([5-9]|1[0-7]|十[一二三四五六七]?|[五六七八九])岁了?(?=[，。！!～…\s]|$)/,
  /(^|[，。！!\s])我(今年|现在|还)?在?[上读念](小学|初[一二三中]|高[一二三中])(?!.{0,4}时)/,
  /(^|[，。！!\s])我(现在|还)?是.{0,4}(小|初中?|高中?|中)学?生(?!.{0,4}[家师妈爸])/,
]
/**
 * Whether the user has said that they are a child. "我十五岁的时候" is about the past and "我是小学老师" about a job, so neither
 * counts.
 */
export const isChild = (told: readonly string[]): boolean => told.some((text) => CHILD.some((sign) => sign.test(text)))

/** Whether a message is romantic. If the user or the agent is a child, the agent answers that they are friends. */
export const isRomance = (heard: string): boolean =>
  /爱(上了?)?[你我]|喜欢(上了?)?你|[男女]朋?友|恋人|情侣|在一起|结婚吧|[和跟]我结婚|嫁给|[抱亲吻]|老[公婆]|宝贝|亲爱的|什么关系/.test(
    heard,
  )
