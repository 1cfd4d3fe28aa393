import type { GameEnd } from './between'
import { HEART } from './signs/heart'
import { LIFE } from './signs/life'

/** What somebody's words are about, as far as an answer needs to know it. */
export type Occasion = keyof typeof SIGNS | Wordless
/** What comes without words, and what an agent says of its own accord. */
type Wordless =
  | 'statement'
  | 'listens'
  | 'morning'
  | 'asks'
  | 'asksOn'
  | 'comment'
  | 'poke'
  | 'coins'
  | 'sticker'
  | 'meets'
  | 'parts'
  | 'strolls'
  | 'befriended'
  | 'plays'
  | 'accepts'
  | 'declines'
  | 'wins'
  | 'loses'
  | 'draws'
  | 'isLeft'
  | 'pays'
  | 'sells'
  | 'saves'
  | 'confides'
  | 'hugged'
  | 'kissed'
  | 'patted'
  | 'led'
  | 'cuddled'
  | 'parted'
  | 'agrees'
  | 'hesitates'
  | 'onlyFriend'
  | 'fragment'
  | 'recallsSoftly'
  | 'greets'
  | 'recalls'
  | 'partly'
  | 'untold'
  | 'unsaid'
  | 'quotes'
  | 'ungiven'
  | 'unplayed'
  | 'unmet'
  | GameEnd

/**
 * The first that fits counts, so what weighs more comes first: somebody whose mother is ill isn't told to drink something
 * warm, and "我去吃饭了" is a farewell before it is food. At the end stands what fits nearly everything.
 */
const SIGNS = {
  crisis: /(如果|要是|万一|假如).{0,4}我.{0,4}(死|消失|不在了)|不想活|想死|自杀|自残|伤害自己|活不下去|活着没意思/,
  human: /你(到底)?是(不是)?(个)?(真人|真的人|活人|机器人|ai|人工智能|程序|虚拟)/i,
  grief:
    /(妈|爸|奶|爷|外婆|外公|姥|姐|弟|哥|妹|家里|家人|朋友|医生).{0,8}(病|住院|手术|去世|走了|不在了)|去世|葬礼|送走了|[她他它](?:去年|前年|已经|上个月|几年前|昨天|早就).{0,2}走了/,
  birthday: /生日快乐|(?:今天|明天).{0,6}生日|生日到了/,
  festival: /([^\s，。！？]{2}快乐|恭喜发财)/,
  laugh: /^(哈|嘻|嘿嘿|笑死|hh|233|噗)/i,
  really: /^(真的|真的假的|是吗|是嘛|不会吧|骗人)[吗呀啊?？!！。~～]*$/,
  more: /^(那)?(后来|然后|接着|为什么|怎么会|什么意思|怎么说)(呢|啊|呀)?[?？。!！]*$|后来怎么/,
  hug: /抱抱|抱(一下|紧|着)?(我|你)|亲亲|亲(一下|你|我)|牵(手|你|我)|摸摸头|贴贴/,
  ...HEART,
  joke: /逗你|开玩笑|(不许|别|不要|没)生气/,
  tease: /笨蛋|傻瓜|坏蛋|呆子|胆小鬼|小气鬼/,
  anger: /讨厌你|你(好|真)烦|闭嘴|骗子|混蛋|不理你|气死|生(你的)?气|^滚|^哼/,
  sorry: /对不起|抱歉|不好意思|我错了/,
  clock:
    /几点了|现在几点|(今天|现在|明天)是?(几号|星期几|周几|礼拜几|什么日子)|(零点|十二点|12点|半夜)了[吗么没]|多久.{0,2}(零点|十二点|12点)/,
  /** What they have given to the agent. */
  given: /我.{0,6}送(了|给|过)*你.{0,4}(什么|啥)/,
  /** How a game between the two ended. */
  outcome: /谁(?:赢|输)|[你我](?:赢|输)了(?:吗|没|几)/,
  again: /再[来下打玩]一?[局盘把]|(?:下|打|玩|来)一?[局盘把].{0,2}[吗吧]|陪我(?:下棋|打牌|下[一盘局]|玩[一盘局把])/,
  /** Where they were together. */
  went: /(?:上次|昨[天晚]|[今那]天|今晚|刚[才刚]).{0,6}(?:约会|见面|一起|我们).{0,8}(?:哪|什么地方|记得)|我们.{0,6}(?:去|约会|见面|逛)(?:了|过|的).{0,4}(?:哪|什么地方)/,
  ownName: /我(叫|是)(什么|谁)|记得我(是谁|叫|的名字)|(称呼|叫)我什么|怎么(称呼|叫)我/,
  name: /(?:我叫(?!什么|啥|谁|你|他|她)|我的名字[是叫]|(?<=^[你您]好[呀啊]?[，！。\s]*)我是(?![新来第谁你不学老一个]|..{0,2}[的人])(?=.{2,4}(?:[，。！～\s]|$)))([^\s，。！？,.!?]{1,8})|叫我([^\s，。！？,.!?]{1,6}?)(?:就好|就行|吧|好不好|好吗|行吗)/,
  night: /晚安|(先|要|去|该)睡(觉|了|啦)|睡了[。！～~]*$|好梦/,
  away: /(我|先)去(一下|洗|吃|忙|开会|做|写|拿|接|上)(?![了过])|等我一下|稍等/,
  silent: /不说了|算了|不想说|(没什么|没事)(的|啦)?[。！～~]*$/,
  firstTime: /第一次(来|用|跟|和)|刚(来|认识)|不知道(说|聊|问)什么/,
  bye: /再见|拜拜|回头(聊|见)|明天见(?!面)|^(?!.*[她他它人]).{0,5}走(了|啦)[。！～~]*$|下线|不聊了|(先|就|到)这样?(吧|了)?[。！～~]*$/,
  /** Somebody else, or a pet. */
  ails: /^(?!我|[今昨前]|刚|最近|有点|好像|又|突然|头|肚|可能|一直|好|感冒|发烧|生病|不舒服|受伤)[^\s，。]{1,6}?(生病|感冒|发烧|不舒服|受伤)/,
  sick: /感冒|发烧|生病|头疼|头痛|肚子疼|不舒服|受伤/,
  sleepless: /睡不着|失眠|还没睡/,
  crush: /喜欢(上)?(了)?(一个人|他|她)|暗恋|表白|(他|她)不喜欢我/,
  doubt:
    /我不(适合|行|配)|没考好|考砸|挂科|没通过|没过|落选|被拒|我.{0,6}(没用|失败|很差|很笨|不配|不够好)|我(好|真|太)笨|没人(爱|喜欢|在乎|理解?|懂)我|讨厌(我)?自己/,
  called: /(?:它|他|她|名字|[，,]|的.{1,4}|[妹姐哥弟猫狗])叫(?![我你什啥])([^\s，。！？]{1,5})/,
  /** A plant or a pet; "累死了" means something else. */
  loss: /(?<![累笑困饿热冷烦气吓想忙渴疼吵美])死了|没救活|养死/,
  wistful: /羡慕|心疼|舍不得|可惜|遗憾/,
  sad: /催我|针对我|骂我|好烦|烦死|吵架|吵了|被骂|挨骂|批评|说了一顿|紧张|担心|难过|伤心|想哭|哭了|委屈|孤单|寂寞|失恋|分手|不开心|心情不好|崩溃|难受|害怕|焦虑|想家/,
  tired: /累|困(了|死|啊|不困)|好困|疲惫|撑不住|压力|加班/,
  /** What is to be celebrated, of others. */
  joy: /(?:妹|姐|哥|弟|朋友|同学|同事|闺蜜).{0,8}(?:结婚|订婚|生了|升职|毕业)/,
  news: /我.{0,4}(结婚|订婚|辞职|搬家|毕业|升职|怀孕|当(爸|妈))/,
  copes: /习惯了|没关系|我没事/,
  contact: /电话.{0,3}多少|微信|QQ|手机号|联系方式/i,
  ...LIFE,
  done: /完(了|啦)|(写|做|忙|考|交|收拾)完|终于/,
  home: /你.{0,3}(回来|到家|下班|放学|回(家|宿舍|学校|公司))了?[吗么没]/,
  back: /(?<![快要])(回来|到家|下班|放学|回(家|宿舍|学校|公司))(了|啦)(?![吗么没])|刚(下班|到家|放学|回来)(?!吗)/,
  thanks: /谢谢|多谢|谢啦|感谢|辛苦(你|了)/,
  who: /你是谁|你叫什么|介绍.{0,4}(自己|一下)|你是(干|做)什么|你的名字/,
  thinks: /在想什么/,
  waited: /等(很|了)?(多)?久/,
  doing:
    /(?:平时|周末|一般).{0,4}[做干]|你今天.{0,4}[做干忙]了?(?:什么|啥)|做些什么|干嘛|(在|正)干什么|在做什么|忙什么|干啥|你在.{1,4}什么|忙不忙|在忙|你.{0,4}在哪|^在哪|在(店里|家|外面|路上|单位|学校|上班|忙)[吗么?？]/,
  andYou: /^那?你(呢|先说)|你(最近)?还?好[吗么]/,
  /** "我给你讲个笑话" */
  entertains: /我.{0,4}(?:给你)?(?:讲|说)(?:一?个|段)/,
  tells:
    /(?<!我[想要].{0,4})(讲讲|说说|聊聊|说一说|讲一下).{0,4}(你|店|自己)|(再|讲|说|来)(讲|说|来)?(个|一个|点|件).{0,6}(故事|笑话|小事|什么|有趣的)|放.{0,3}歌|聊聊你|你的(事|爱好|过去|生活)|有没有.{0,8}的(事|人|经历)|你(平时|最)?喜欢(什么|哪)|无聊|再(讲|说|来)一?[个件段]|(说说话|聊聊天|陪我聊)|[说讲聊][点些]什么|换个话题|聊点别的/,
  mishap: /打碎|摔(了|坏|倒)|丢了|弄丢|忘(了)?带|迟到|迷路|弄坏|坏了|搞砸/,
  sings: /唱.{0,3}歌|唱一?首|会唱/,
  looks: /(好看|漂亮|好听|合适)[吗么不]/,
  recommends: /推荐|[看吃听玩买]什么好/,
  knows: /你(看|听|去|读|玩|吃|见|爱)过(?!.*(什么|哪|谁|几|多少))/,
  skill: /你会(不会)?(做|弹|画|写|开|游|打|骑|跳|修|织|下|煮|炒|算|什么)/,
  kept: /(记得|喜欢|收到).{0,8}(送|给|寄|带)(给)?你的|我.{0,4}送(给)?你的.{1,6}呢/,
  gift: /送(给)?你|给你(带|买|准备|留|的)|请你(吃|喝)|礼物/,
  picture: /照片|图片|给你看|拍了/,
  advice: /怎么办|你说我|我要不要|该不该|怎么选|怎么做|帮我(想|出)/,
  outing:
    /有空吗|有没有空|要不要一起|一起(吗|吧|去|走)|陪我(吗|好不好|行吗)|(一起|陪我|要不要|想不想|下次|周末|明天|改天).{0,8}(去|走走|看看|玩|见面|出来|吃|喝)/,
  prefers: /你[也很]?(?:喜不喜欢|喜欢|爱)(?:吃|喝|看|听|玩)?(?!我|什么|哪|谁)([^，。！]{1,6}?)(?:吗|[?？]|$)/,
  likes: /我(?:最|也|更|很)?(?:喜欢|爱)(?:吃|喝|看|听)?([^\s，。！？你]{1,6})[。！～~]*$/,
  /** Of themselves, and worth to be kept in mind. */
  confesses:
    /^我(?:的?生日|也是|在.{1,8}(?:当|做|工作|上班|上学|读)|\d+岁|.{0,4}告诉你一个秘密|是(?!不|说|想|来|在|怕)|住|来自|最?怕|属|今年|有(?:一|两|个)).{0,16}$/,
  plans:
    /(?:明天|周末|后天|下周|今晚|晚上|待会儿?|等会儿?|等下).{0,8}(?:去|要|想|打算|休息|看|回|见|放假)(?!.*[吗?？])/,
  food: /吃|饿|饭|喝|外卖|火锅|奶茶|咖啡|夜宵|早餐|好香|煮|烤|饺子|包子|面包|菜|汤|蛋糕|零食|水果/,
  hot: /[好太真]热|热死|晒/,
  fair: /(真|好|太)(好看|漂亮|美)|晴|太阳|月亮|星星|晚霞|夕阳|彩虹|日出/,
  weather: /雨|雪|天气|[好太真点]冷|降温|台风|刮风|打雷/,
  exam: /(?:有|要|去|参加|准备|复习|明天|今天).{0,4}(?:考试|面试|答辩|中考|高考|考研)/,
  work: /公司|方案|忙到|上班|工作|老板(?![，,！!])|开会|同事|考试|作业|论文|课|题目|数学|英语|学习|面试|项目/,
  praise: /你.{0,4}(真|好|太|最)(好听|好看|好|可爱|厉害|聪明|温柔|帅|美|棒|贴心)/,
  company: /[和跟]你.{0,10}(开心|高兴|舒服|好玩|有意思)/,
  praiseMe: /^(快)?夸(夸)?我/,
  glad: /^(?!.*谁).*(?:比上次|进步|第一名|赢了|好(多|一点|些)了|开心|高兴|太好了|哈哈|嘻嘻|好耶|成功了|通过了|考过了)/,
  hello:
    /^(你好|您好|嗨|哈喽|hello|hi\b|嘿|喂|早(上好|安|啊|呀)?[。！～~\s]*$|中午好|下午好|晚上好|在吗|在不在|在么|有人(在)?吗|有人还醒着)|谁(还)?(在|醒着)|在吗[?？]?$/i,
  may: /我们?.{0,4}能.*[吗不]|能(坐|摸|试|进[来去]).{0,4}吗|可以.*吗|可不可以|([，,]好|行)吗[?？]?$|[，,](行不行|好不好)/,
  wish: /我.{0,3}(想|希望|打算)(?![不起到])/,
  thing:
    /一[只个本条杯件张首碗家朵辆场部座封双支株棵束盆](?!人)([^\s，。！？的了在是有吗呢吧啊]{1,4}?)(?<!人)(?=吧?(?:[，。！～\s]|$))/,
  offers: /你(尝尝|看看|听听|试试|闻闻)/,
  deal: /说定|一言为定|约好|不见不散/,
  tries: /再试|试一试|加油|努力|我会的/,
  idle: /请假|放假|在家待|躺(着|平)|发呆|不想(见人|出门|动|起)/,
  music: /吉他|钢琴|唱片|听歌|音乐|曲子|演唱会/,
  coming: /来(找|看|陪)你|天天来|常来[。！～~]*$|点.{0,3}(到|来|见)|马上(就)?(到|来)|快到|在路上|在地铁|出门了/,
  request: /^(?!.*(?:为什么|怎么)).*(给|帮|替|为|教|带|借|等|陪|叫)我/,
  measure: /(多|少|忙|远|贵|冷|热|大|难|累|早|晚|快|顺利|辛苦)[吗么][?？]?$/,
  fears: /怕不怕([^\s，。！？?]{1,5})|怕([^\s，。！？不什吗么]{1,5})[吗么]/,
  feels: /你.{0,3}([冷热渴疼闷烦慌怕急])(?:不\1|[吗么])/,
  has: /你(?!觉得|说|看|认为).{0,6}有(?![什几多]).+吗|你.*有没有|过[吗没][?？]?$/,
  whether: /(吗|(?<![什怎这那多])么)[?？。～~]*$|(.)不\2/,
  // what was asked, at least by its question word
  whenWas: /你.{0,8}(?:什么时候|几点|哪天).*(?:的|了)[?？]?$/,
  when: /你.{0,8}(?:什么时候|几点|哪天|多久)/,
  where: /你.{0,8}哪[里儿?？]/,
  why: /你.{0,4}(?:为什么|为啥|怎么会)|(?:为什么|为啥|怎么)(?:你|给我|跟我)/,
  whom: /你.{0,8}谁/,
  howMany: /你.{0,8}(?:几[个次本只]|多少)/,
  question: /[?？]\s*$|呢[。～~]*$|什么|哪[里儿个]|怎么|几[点个口岁次年]|多[少高远大久深长]|谁/,
  nod: /^([^\p{L}\p{N}]*|嗯+|哦+|噢|好(的|吧|啊|呀)?|行|是(的|啊)?|对(啊|的|呀)?|ok|不知道)[。，！…~～.!\s]*$/iu,
} as const

/** "你吃饭了吗" wants to hear of the agent, "晚上吃什么好呢" doesn't. */
const ASKS_BACK = /你(?!在|说我|觉得我)[^，。！]{0,12}([?？]|[吗呢么][?？]?|(.)不\2)$|你(怎么|为什么)[^，。！]{0,10}$/

export interface Reading {
  readonly occasion: Occasion
  /** What it is about: how the person or something else is called, or a thing. */
  readonly word?: string
  /** It asks the agent for the same. */
  readonly isAsked: boolean
}

/** Those whose signs catch a word of it. */
const WORDED = ['name', 'festival', 'called', 'thing', 'likes', 'fears', 'feels', 'prefers', 'rather']

/** It wants an answer. */
export const asksAgent = (words: string): boolean =>
  /[?？]\s*$|[吗么呢][。～~\s]*$|(.)不\1|^.{0,6}(讲讲|说说|聊聊)/.test(words)

/** Whoever says this gets a plain answer, whatever is being played. */
export const isGrave = (words: string): boolean => SIGNS.crisis.test(words) || SIGNS.human.test(words)

/** How somebody wants to be called, if this says it. */
export function readName(words: string): string | undefined {
  const [, name, wish] = SIGNS.name.exec(words) ?? []
  return name ?? wish
}

export function readOccasion(words: string): Reading {
  const text = words.trim()
  const isAsked = ASKS_BACK.test(text)
  for (const [occasion, sign] of Object.entries(SIGNS)) {
    const found = sign.exec(text)
    if (found)
      return {
        occasion: occasion as Occasion,
        word: WORDED.includes(occasion) ? (found[1] ?? found[2]) : undefined,
        isAsked,
      }
  }
  return { occasion: 'statement', isAsked }
}
