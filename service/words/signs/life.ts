/** Questions about an agent's own life. */
export const LIFE = {
  age: /你(今年)?(几岁|多大|多少岁)/,
  abode: /你(现在|平时|家)?住(在)?(哪|什么地方)|你(家)?在(哪个城市|哪座城)|你是哪(里|儿)?的?人/,
  born: /你的?生日|你.{0,3}什么(星座|时候出生)|你.{0,3}属什么/,
  family: /你.{0,4}(兄弟|姐妹|哥哥|弟弟|姐姐|妹妹|家人|家里|父母|爸|妈)/,
  dream: /你.{0,4}(梦想|愿望|理想|想成为)/,
  afraid: /你.{0,4}怕(什么|啥)/,
  childhood: /你.{0,2}小时候/,
  favourite: /你.{0,5}(喜欢|爱)(吃|喝)(的)?(?!.{1,6}吗)/,
  ate: /你.{0,8}(吃|喝)(了|的)?(是)?(什么|啥)/,
  yesterday: /(你昨[天晚]|昨[天晚]你).{0,4}(做|干|忙|去|怎么过|在哪)/,
  colour: /你.{0,6}颜色/,
  /** "你最喜欢的歌是什么？" */
  best: /你?最喜欢的?.{1,6}(是)?(什么|哪|谁)/,
  slept: /睡得?(好|香|怎么样|着)(了?[吗么?？]|不好)/,
  fares: /(过得|最近|今天|心情).{0,4}(?<!天气)(怎么样|好吗|如何|还好吗|好不好|顺利吗)|心情好吗/,
} as const

/** Of these it says the same each time. */
export const FACTS: readonly string[] = [
  'age',
  'abode',
  'born',
  'family',
  'dream',
  'afraid',
  'childhood',
  'favourite',
  'colour',
] satisfies (keyof typeof LIFE)[]
