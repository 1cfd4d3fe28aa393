/**
 * Sample wishes for new features, from the newest to the oldest, with at least one in each of four
 * states: OPEN, PICKED, BUILDING and DONE.
 */
interface WishSketch {
  /**
   * Id of a person in `PEOPLE`, except for 'gone', which belongs to nobody there and so gives a
   * wish without a known author.
   */
  author: string
  category: string
  title: string
  content: string
  status: string
  /**
   * Present exactly for the wishes that are no longer OPEN.
   */
  reply?: string
  /**
   * Can be 0, as in the oldest wish.
   */
  others: number
  hoursAgo: number
}

/**
 * The ages run from 0.4 hours to 620, almost 26 days; a new wish belongs at the place that its age
 * gives it.
 */
export const SAMPLE_WISHES: readonly WishSketch[] = [
  {
    author: '20004',
    category: '聊天玩法',
    title: '想和两个角色一起吃顿饭',
    content: '群聊里能拉到一起，赴约却只能带一个。希望能约上两个熟悉的角色坐同一张桌子，他们互相也会接话。',
    status: 'OPEN',
    others: 34,
    hoursAgo: 0.4,
  },
  {
    author: '20001',
    category: '体验优化',
    title: '夜里的字能不能再柔一点',
    content: '睡前关灯聊天，白色的字有点刺眼。想要一个更暖、更暗的夜间配色。',
    status: 'OPEN',
    others: 12,
    hoursAgo: 3,
  },
  {
    author: '20007',
    category: '微聊应用',
    title: '给微聊加一个共同的相册',
    content: '聊天里发过的照片散在各处，想有一本两个人一起翻的相册，还能在照片下面写一句话。',
    status: 'PICKED',
    reply: '这个点子我们很喜欢，已经放进下一阶段的计划里了。',
    others: 287,
    hoursAgo: 30,
  },
  {
    author: '20009',
    category: '创作工具',
    title: '开场白可以写好几个版本',
    content: '同一个角色，工作日和周末见面的感觉不一样。希望开场白能存多个，随机或者按时间出现。',
    status: 'BUILDING',
    reply: '正在做，测试时会先开放给创作者。',
    others: 164,
    hoursAgo: 76,
  },
  {
    author: '20003',
    category: '聊天玩法',
    title: '替我们数着纪念日',
    content: '在一起多少天了，离下一个纪念日还有几天，我总是算不清。想有一个地方替我们数着。',
    status: 'DONE',
    reply: '已经上线，缔结关系以后，在微聊的情侣空间里就能看到。',
    others: 521,
    hoursAgo: 400,
  },
  {
    author: 'gone',
    category: '其他',
    title: '请多画一点下雨的背景',
    content: '雨天最适合慢慢聊天了，现在的雨景只有一张，想要更多不同城市的雨。',
    status: 'OPEN',
    others: 0,
    hoursAgo: 620,
  },
]
