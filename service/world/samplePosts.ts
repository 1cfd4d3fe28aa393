/*
 * Sample posts of the community, and the chats that the first sample account has had with agents.
 * People are given by id and agents by name, so both have to match the other sample tables. Times
 * are ages, which keeps the posts recent whenever the sample is loaded. The lines of a chat carry
 * no speaker: they alternate and begin with the user's, and as their number is even in each chat,
 * the agent has the last word.
 */
import type { SceneName } from './pictures/scenes'
import type { WrittenAt } from './writtenAt'

export interface PostSketch extends WrittenAt {
  /**
   * Id of a person in `PEOPLE`, as are the authors of the comments. 晚风有信 (20001) blocks some
   * people there who are meant to have no posts, so an author added here shouldn't be one of them.
   */
  author: string
  /**
   * May contain line breaks; an empty line separates paragraphs.
   */
  text: string
  /**
   * Left out for posts that consist of words alone. The type admits only names of existing scenes,
   * so a misspelt one doesn't compile.
   */
  scene?: SceneName
  /** Name of the agent that it recommends, as every post does. */
  agent: string
  /**
   * Only the question and the answers to choose from; the sketch has no place for votes.
   */
  poll?: { question: string; options: string[] }
  likes: number
  /**
   * Set for the one post of 20000, the account that introduces itself as the official one.
   */
  isOfficial?: boolean
  isPinned?: boolean
  /** Author and text. A text that begins with "↳" replies to the previous comment. */
  comments: [author: string, text: string][]
}

/**
 * The order is not strictly by age: the official post comes last although it is only 26 hours old.
 * `hour` can also make a post older than `hoursAgo` says, by up to a day. The sea at dawn has
 * `hoursAgo` 1 and `hour` 5: at noon in China it was written at five the same morning, but at 5:30
 * the limit is 4:30, so it dates from five o'clock the day before.
 */
export const POSTS: PostSketch[] = [
  {
    author: '20003',
    text: '和沈砚聊了一整晚旧书店的故事，他居然记得我上周说过想找一本绝版的诗集。今天他说：“找到了，就是封面破了一点。”\n\n破防的是我。',
    scene: 'study',
    agent: '沈砚',
    likes: 328,
    hoursAgo: 1,
    comments: [
      ['20008', '他真的会记住这些小事！上次还提醒我带伞'],
      ['20003', '↳ 对！而且从来不说“我记得”，就是很自然地做了'],
      ['20011', '今晚就去书店报到'],
    ],
  },
  {
    author: '20009',
    text: '退休第三年，还是习惯凌晨四点醒。今天在阳台拍到的海。',
    scene: 'sea',
    agent: '白鹭洲',
    likes: 512,
    hoursAgo: 1,
    hour: 5,
    comments: [
      ['20001', '船长早！这片海可以写进故事里吗？'],
      ['20009', '↳ 写吧，记得给灯塔留一盏灯。'],
      ['20012', '四点的海，五点的代码，都没睡。'],
    ],
  },
  {
    author: '20005',
    text: '《末班地铁》第三张车票到底在哪里！！！我已经把车厢翻了四遍了，连广播都录下来倒着听了……',
    agent: '末班地铁',
    likes: 146,
    hoursAgo: 5,
    comments: [
      ['20007', '提示：看看座位编号，少了哪一个？'],
      ['20005', '↳ 啊啊啊啊！谢谢老师！'],
      ['20010', '我卡在第一张……'],
    ],
  },
  {
    author: '20006',
    text: '陈皮今天教育我：“人类，快乐不是买来的，是晒出来的。”然后占了整张沙发的太阳。',
    agent: '陈皮',
    likes: 891,
    hoursAgo: 8,
    comments: [
      ['20008', '笑死，有账房先生的智慧'],
      ['20002', '想画它！可以吗！'],
      ['20006', '↳ 它说稿费用小鱼干结算'],
    ],
  },
  {
    author: '20004',
    text: '新卡在写了，大家更想先看哪一个？',
    poll: { question: '下一张卡写谁？', options: ['只在雪夜开门的铁匠', '替人写情书的哑巴秀才', '怕水的摆渡人'] },
    agent: '青灯',
    likes: 204,
    hoursAgo: 11,
    isPinned: true,
    comments: [
      ['20003', '怕水的摆渡人！想知道他为什么怕'],
      ['20001', '哑巴秀才听起来好好哭'],
    ],
  },
  {
    author: '20011',
    text: '又失眠了。数到第三百二十只羊的时候，它们开始互相打招呼。',
    agent: '许栀',
    likes: 77,
    hoursAgo: 14,
    comments: [['20012', '说明羊都混熟了']],
  },
  {
    author: '20002',
    text: '画了一张雾里的云岫。山神的头发应该是什么颜色呢，改了七遍，最后还是留给了月亮。',
    scene: 'hills',
    agent: '云岫',
    likes: 1204,
    hoursAgo: 20,
    comments: [
      ['20003', '太美了……可以当聊天背景吗'],
      ['20002', '↳ 当然可以！'],
      ['20007', '“留给了月亮”这句好。'],
    ],
  },
  {
    author: '20010',
    text: '第一次发帖！和自己写的角色聊了五十句，一句都没有跑题，想哭。',
    agent: '阿洛',
    likes: 266,
    hoursAgo: 26,
    comments: [
      ['20001', '恭喜！第一次总是最特别的'],
      ['20004', '欢迎来到江湖'],
    ],
  },
  {
    author: '20007',
    text: '班上学生写作文：“时间是一位不识字的老师。”给了满分。',
    agent: '温故',
    likes: 433,
    hoursAgo: 30,
    comments: [['20012', '这孩子以后不得了']],
  },
  {
    author: '20008',
    text: '便利店的小满给萝卜起名叫阿福，我今天去楼下便利店，对着萝卜叫了一声阿福。店员看了我一眼。',
    agent: '小满',
    likes: 978,
    hoursAgo: 33,
    comments: [
      ['20006', '社死但可爱'],
      ['20011', '阿福：在的'],
    ],
  },
  {
    author: '20001',
    text: '傍晚的云，像有人把一整天没说的话都晾在天上。',
    scene: 'dunes',
    agent: '宋晚舟',
    likes: 351,
    hoursAgo: 40,
    hour: 18,
    comments: [['20009', '明天有风，适合晾。']],
  },
  {
    author: '20012',
    text: '渡鸦七号的冷笑话合集更新到第九十七条：\n“为什么宇宙飞船从不迟到？因为太空里没有早高峰，只有光年。”',
    agent: '渡鸦七号',
    likes: 189,
    hoursAgo: 49,
    comments: [['20005', '好冷，我加件衣服']],
  },
  {
    author: '20003',
    text: '下雪了。给雁回发了一句“家里也下雪了”，她回：“边关放晴。替我多看一眼。”',
    scene: 'snow',
    agent: '雁回',
    likes: 620,
    hoursAgo: 60,
    comments: [['20004', '这句值一壶酒。']],
  },
  {
    author: '20005',
    text: '有没有人和我一样，听青灯讲故事的时候真的听见了敲门声……是外卖。',
    agent: '青灯',
    likes: 705,
    hoursAgo: 72,
    comments: [
      ['20008', '你应了吗！！！'],
      ['20005', '↳ 应了，麻辣烫。'],
    ],
  },
  {
    author: '20000',
    text: '海港节的烟火周六和周日天黑以后放。码头、灯塔，和每一条靠海的街，都看得见。',
    scene: 'lanterns',
    agent: '白鹭洲',
    likes: 1204,
    hoursAgo: 26,
    isOfficial: true,
    comments: [
      ['20009', '灯塔那边人少，视野最好。'],
      ['20008', '已经占好位置了！'],
    ],
  },
]

/** What 晚风有信 (20001) and the agents last said to each other. */
export const CHATS: { agent: string; metDaysAgo: number; unread: number; hoursAgo: number; lines: string[] }[] = [
  {
    agent: '沈砚',
    metDaysAgo: 97,
    unread: 1,
    hoursAgo: 0.4,
    lines: [
      '今天只想安静坐会儿。',
      '好。（他把灯调暗了一格，翻书的声音很轻）炉子上有姜茶，凉了就叫我。',
      '你每天都守到这么晚吗？',
      '习惯了。总有人走到这条街才发现，没有别的灯还亮着。',
      '那我算是哪一种客人？',
      '你啊……（他想了想，把书签夹好）是会让我把打烊时间往后推的那一种。',
    ],
  },
  {
    agent: '陈皮',
    metDaysAgo: 60,
    unread: 0,
    hoursAgo: 5,
    lines: ['我回来啦！', '知道了。鞋摆正。', '今天给你带了小鱼干。', '……（尾巴晃了一下）本喵宣布，你今天不算太笨。'],
  },
  {
    agent: '渡鸦七号',
    metDaysAgo: 21,
    unread: 2,
    hoursAgo: 22,
    lines: ['讲个笑话吧。', '正在检索。为什么星星从不吵架？因为它们都保持着安全距离。', '好冷。', '舱温已上调两度。'],
  },
  {
    agent: '云岫',
    metDaysAgo: 30,
    unread: 0,
    hoursAgo: 50,
    lines: ['山上现在下雪了吗？', '下了。替你留了一条没有脚印的路。'],
  },
  {
    agent: '林惊蛰',
    metDaysAgo: 10,
    unread: 0,
    hoursAgo: 96,
    lines: ['最后一页我找到了。', '在哪里？先别碰。等我到。'],
  },
]
