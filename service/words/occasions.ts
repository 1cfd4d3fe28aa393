/** What somebody's words are about, as far as an answer needs to know it. */
export type Occasion = keyof typeof SIGNS | Wordless
/** What comes without words, and what an agent says of its own accord. */
type Wordless = 'statement' | 'listens' | 'asks' | 'comment' | 'poke' | 'coins' | 'sticker' | 'befriended' | 'plays'

/** The first that fits counts: "下班了，好累" is somebody who comes home, "喜欢你做的饭" is no talk of food. */
const SIGNS = {
  crisis: /不想活|想死|自杀|自残|伤害自己|活不下去|活着没意思/,
  birthday: /生日/,
  festival: /([^\s，。！？]{2}快乐|恭喜发财)/,
  laugh: /^(哈|嘻|嘿嘿|笑死|hh|233|噗)/i,
  really: /^(真的|真的假的|是吗|是嘛|不会吧|骗人)[吗呀啊?？!！。~～]*$/,
  more: /^(那)?(后来|然后|接着|为什么|怎么会|什么意思|怎么说)(呢|啊|呀)?[?？。!！]*$/,
  hug: /抱抱|抱(一下|紧|着)?(我|你)|亲亲|亲(一下|你|我)|牵(手|你|我)|摸摸头|贴贴/,
  anger: /讨厌你|你(好|真)烦|烦死|闭嘴|骗子|混蛋|不理你|气死|生(你的)?气|^滚/,
  sorry: /对不起|抱歉|不好意思|我错了/,
  ownName: /我(叫|是)(什么|谁)|记得我(是谁|叫|的名字)/,
  name: /(?:我叫|我的名字[是叫])([^\s，。！？,.!?]{1,8})|叫我([^\s，。！？,.!?]{1,6})(?:就好|就行|吧)/,
  night: /晚安|(先|要|去|该)睡(觉|了|啦)|睡了[。！～~]*$|好梦/,
  away: /(我|先)去(一下|洗|吃|忙|开会|做|写|拿|接|上)|等我一下|稍等/,
  silent: /不说了|算了|不想说|没什么|没事/,
  bye: /再见|拜拜|回头(聊|见)|明天见|走(了|啦)[。！～~]*$|下线|不聊了|(先|就|到)这样?(吧|了)?[。！～~]*$/,
  loved: /(想|喜欢|爱|在乎)我(了|吗|么|不|没)/,
  love: /(喜欢|爱|想|想念)(上)?(你|妳)(了|呀|啊|哦|～|~|。|！|!|$)|(男|女)朋友|在一起吧|嫁给|娶/,
  sick: /感冒|发烧|生病|头疼|头痛|肚子疼|不舒服|受伤/,
  sleepless: /睡不着|失眠|还没睡/,
  crush: /喜欢(上)?(了)?(一个人|他|她)|暗恋|表白|(他|她)不喜欢我/,
  doubt:
    /没考好|考砸|挂科|没通过|没过|落选|被拒|我.{0,6}(没用|失败|很差|很笨|不配|不够好)|没人(爱|喜欢|在乎|理)我|讨厌(我)?自己/,
  sad: /吵架|吵了|被骂|挨骂|难过|伤心|想哭|哭了|委屈|孤单|寂寞|失恋|分手|不开心|心情不好|崩溃|难受|害怕|焦虑|想家/,
  tired: /累|好困|疲惫|撑不住|压力|加班/,
  done: /(写|做|忙|考|交|收拾)完|终于/,
  back: /(?<![快要])(回来|到家|下班|放学)(了|啦)/,
  thanks: /谢谢|多谢|谢啦|感谢|辛苦(你|了)/,
  who: /你是谁|你叫什么|介绍.{0,4}(自己|一下)|你是(干|做)什么|你的名字/,
  doing: /干嘛|(在|正)干什么|在做什么|忙什么|干啥|忙不忙|在忙|你在哪/,
  andYou: /^那?你呢/,
  tells:
    /(再|讲|说|来)(讲|说|来)?(个|一个|点|件).{0,6}(故事|笑话|什么|有趣的)|放.{0,3}歌|聊聊你|你的(事|爱好|过去|生活)|你(平时|最)?喜欢(什么|哪)|无聊|再(讲|说|来)一?[个件段]|(说说话|聊聊天|陪我聊)/,
  mishap: /打碎|摔(了|坏|倒)|丢了|弄丢|忘(了)?带|迟到|迷路|弄坏|坏了|搞砸/,
  sings: /唱.{0,3}歌|唱一?首|会唱|哼/,
  gift: /送(给)?你|给你(带|买|准备|留)|礼物/,
  picture: /照片|图片|给你看|拍了/,
  advice: /怎么办|该不该|怎么选|怎么做|帮我(想|出)/,
  outing: /(一起|陪我|要不要|想不想|下次|周末|明天|改天).{0,8}(去|走走|看看|玩|见面|出来|吃|喝)/,
  food: /吃|饿|饭|喝|外卖|火锅|奶茶|咖啡|夜宵|早餐|好香|煮|烤|蛋糕|零食|水果/,
  hot: /[好太真]热|热死|晒/,
  fair: /晴|太阳|月亮|星星|晚霞|夕阳|彩虹|日出/,
  weather: /雨|雪|天气|[好太真]冷|降温|台风|刮风|打雷/,
  work: /上班|工作|老板|开会|同事|考试|作业|论文|上课|学习|面试|项目/,
  praise: /你(真|好|太|最)(好|可爱|厉害|聪明|温柔|帅|美|棒|贴心)/,
  glad: /开心|高兴|太好了|哈哈|嘻嘻|好耶|成功了|通过了|考过了/,
  hello:
    /^(你好|您好|嗨|哈喽|hello|hi\b|嘿|喂|早|中午好|下午好|晚上好|在吗|在不在|在么|有人(在)?吗|有人还醒着)|谁(还)?(在|醒着)/i,
  called: /(?:它|他|她|名字)叫([^\s，。！？]{1,5})/,
  thing: /一[只个本条杯件张首碗家朵辆场部座封双支株棵束盆](?!人)([^\s，。！？的了在是有]{1,4})(?=[，。！～\s]|$)/,
  question: /[?？]\s*$|[吗呢么][。～~]*$/,
  nod: /^([^\p{L}\p{N}]*|嗯+|哦+|噢|好(的|吧|啊|呀)?|行|是(的|啊)?|对(啊|的|呀)?|ok|不知道)[。，！…~～.!\s]*$/iu,
} as const

/** "你吃饭了吗" wants to hear of the agent, "晚上吃什么好呢" doesn't. */
const ASKS_BACK = /你(?!在)[^，。！]{0,12}([?？]|[吗呢么不][?？]?)$/

export interface Reading {
  readonly occasion: Occasion
  /** What it is about: how the person or something else is called, or a thing. */
  readonly word?: string
  /** It asks the agent for the same. */
  readonly isAsked: boolean
}

/** Those whose signs catch a word of it. */
const WORDED = ['name', 'festival', 'called', 'thing']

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
