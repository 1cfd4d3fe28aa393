/*
 * Builds what an agent's phone shows at one given moment, from sample texts whose times are fitted
 * to that moment. A Glance goes into an app's payload function, which turns it into JSON. The
 * helpers before the app list take the clock time and the day from the Glance's single moment, so
 * that times, weekdays, places and minutes of use agree with each other. Nothing is kept between
 * looks. Apps that agents refuse to open are listed apart and have no payload.
 */
import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import type { JsonObject } from '@/core/json'

/** A look into an agent's phone. */
export interface Glance {
  readonly at: number
  /** What the agent and whoever looks have said to each other lately. */
  readonly talk: readonly { sender: 'self' | 'other'; text: string; time: string }[]
  /** Their phone calls of that day, as the agent's phone lists them. */
  readonly calls: readonly JsonObject[]
}

/**
 * Gives "HH:MM". The leading zero matters, because clock times are compared as plain strings:
 * "09:20" sorts before "10:05", but "9:20" would sort after it.
 */
const clockOf = ({ at }: Glance) => writeChinaTime(at).slice(11, 16)
/** Nothing on the phone is later than the look at it: what would be was yesterday. */
const latelyFor =
  (glance: Glance, today = '') =>
  (time: string) =>
    `${time <= clockOf(glance) ? today : '昨天 '}${time}`

/** "周三", two to six days ago: what was yesterday has a name of its own. */
const weekdayFor = (glance: Glance) => (daysAgo: number) =>
  // the first day of all was a Thursday
  `周${'四五六日一二三'[(chinaDay(glance.at) - daysAgo) % 7]}`

const minutesSince = (from: string, to: string): number => {
  // map returns a list of any length, so the cast tells the compiler that two times went in and
  // two come out.
  const [[fromHours = 0, fromMinutes = 0], [hours = 0, minutes = 0]] = [from, to].map((time) =>
    time.split(':').map(Number),
  ) as [number[], number[]]
  // From "09:20" to "10:05" this is (10 - 9) * 60 + 5 - 20 = 45. It is negative if the second time
  // is earlier, so callers pass times of one day in order.
  return (hours - fromHours) * 60 + minutes - fromMinutes
}
/** Of so many minutes a day, those that have passed by then. */
const minutesFor = (glance: Glance) => (ofDay: number) =>
  Math.round((ofDay * minutesSince('00:00', clockOf(glance))) / 1440)

/** What agents keep on their phones, as reports tell it. "你" is whoever looks, and may have come today. */
export interface SampleApp {
  readonly type: string
  readonly title: string
  readonly icon: string
  readonly energy: number
  /**
   * Fixed text that can't follow the clock. It often repeats a fact of the payload, such as the
   * call of 42 minutes, so change both together.
   */
  readonly summary: string
  payload(glance: Glance): JsonObject
}

/**
 * Sorted by arrival, since the last place reached counts as the current one. The first starts at
 * "00:00", so that even a look at midnight finds a place. Each stay ends before the next arrival:
 * 500 minutes from "00:00" end at 08:20, before 09:20.
 */
const PLACES = [
  ['临江公寓', '住处', '00:00', 500, '灯亮到很晚。', 0.14, 0.12, 30.6625, 104.061],
  ['老街早餐铺', '餐饮', '09:20', 20, '点了两份豆浆，带走一份。', 0.3, 0.3, 30.6604, 104.0655],
  ['城南图书馆', '文化', '10:05', 140, '一直坐在靠窗的位置。', 0.62, 0.34, 30.6562, 104.0742],
  ['河畔咖啡', '餐饮', '15:10', 45, '', 0.66, 0.64, 30.6525, 104.0753],
  ['梧桐书店', '书店', '16:30', 60, '翻了很久的明信片，最后买了一张。', 0.36, 0.82, 30.6505, 104.0672],
] as const

/** The way of the day so far, which ends where the agent is now. */
function locate(glance: Glance): JsonObject {
  const way = PLACES.filter(([, , time]) => time <= clockOf(glance))
  // A stay can't outlast the time since arrival. At "15:30" the café reached at "15:10" shows
  // min(45, 20) = 20 minutes, while the library keeps its full 140.
  return {
    city: '成都',
    district: '锦江区',
    currentPlace: way.at(-1)?.[0] ?? '',
    updatedAt: '2 分钟前',
    roads: ['和平路', '青槐街', '滨江大道', '梧桐巷', '文昌北路'],
    routePoints: way.map(([, , , , , x, y]) => ({ x, y })),
    places: way.map(([name, category, time, stayMinutes, note, x, y, lat, lon]) => ({
      name,
      category,
      time,
      stayMinutes: Math.min(stayMinutes, minutesSince(time, clockOf(glance))),
      note,
      x,
      y,
      lat,
      lon,
    })),
    hasRealMap: true,
    centerLat: 30.6577,
    centerLon: 104.068,
  }
}

export const APPS: readonly SampleApp[] = [
  {
    type: 'LOCATION',
    title: '位置',
    icon: 'location',
    energy: 15,
    summary: '今天走过的地方都在这里。',
    payload: locate,
  },
  {
    type: 'MESSAGES',
    title: '消息',
    icon: 'messages',
    energy: 20,
    summary: '置顶的只有你。和别人的对话都很短。',
    // Only the first thread comes from the glance. The others are fixed, so a message that would
    // still lie ahead moves back a day: at "08:00" the one of "08:30" reads "昨天 08:30".
    payload: (glance) => ({
      threads: [
        {
          contactName: '你（置顶）',
          relation: '最重要的人',
          unread: 0,
          messages: glance.talk,
        },
        {
          contactName: '老周',
          relation: '朋友',
          unread: 3,
          messages: [
            { sender: 'other', text: '周末钓鱼去不去？', time: latelyFor(glance)('09:02') },
            { from: 'self', text: '不去，周末有约。', time: latelyFor(glance)('09:15') },
            { sender: 'other', text: '又是那位？', time: latelyFor(glance)('09:15') },
            { sender: 'self', text: '嗯。', time: latelyFor(glance)('09:16') },
            { sender: 'other', text: '行，重色轻友。\n下回喝酒你请。', time: latelyFor(glance)('09:17') },
          ],
        },
        {
          contactName: '房东阿姨',
          unread: 128,
          messages: [{ sender: 'other', text: '水费单贴门上了，记得看。', time: latelyFor(glance)('08:30') }],
        },
        { contactName: '', relation: '陌生号码', unread: 0, messages: [] },
      ],
    }),
  },
  {
    type: 'CALLS',
    title: '电话',
    icon: 'calls',
    energy: 10,
    summary: '最长的一通四十二分钟，挂断前沉默了很久。',
    // The calls of the day come from the glance and go on top. The fixed ones are from yesterday
    // or earlier, so they fit below at any hour without latelyFor.
    payload: (glance) => ({
      calls: [
        ...glance.calls,
        {
          direction: 'outgoing',
          contactName: '家里',
          duration: '42 分钟',
          time: '昨天 22:20',
          note: '挂断前沉默了很久',
        },
        { direction: 'missed', contactName: '老周', duration: '', time: '昨天 19:05' },
        { direction: 'incoming', contactName: '', name: '快递', duration: '18 秒', time: '昨天 14:31', note: '放门口' },
        { direction: 'missed', contactName: '', name: '', time: weekdayFor(glance)(2) },
      ],
    }),
  },
  {
    type: 'ACTIVITY',
    title: '应用使用',
    icon: 'activity',
    energy: 10,
    summary: '看得最多的是微聊，一半时间在等消息。',
    // The numbers given to minutesFor are for a whole day. At "06:00" a quarter of it has passed,
    // so 255 becomes 63.75, rounded to 64, and 125 becomes 31. The shared scale keeps the first
    // app near half of the total, as the summary says.
    payload: (glance) => ({
      screenTimeMinutes: minutesFor(glance)(255),
      apps: [
        { name: '微聊', minutes: minutesFor(glance)(125), lastUsed: '刚刚', detail: '打开 61 次，多数时候只看了一眼' },
        { name: '读书', minutes: minutesFor(glance)(64), lastUsed: latelyFor(glance)('16:40'), detail: '' },
        { name: '音乐', minutes: minutesFor(glance)(41), lastUsed: latelyFor(glance)('15:50'), detail: '单曲循环' },
        { name: '地图', minutes: minutesFor(glance)(3), lastUsed: '', detail: '查过周末要去的地方' },
      ],
    }),
  },
  {
    type: 'PAYMENTS',
    title: '账单',
    icon: 'payments',
    energy: 15,
    summary: '有一笔支出没有写用途。',
    // Here latelyFor also gets a word for today. At "10:00" the breakfast reads "今天 09:21" and the
    // deposit "昨天 11:20". The breakfast is paid a minute after the arrival in PLACES, so change
    // the two together.
    payload: (glance) => ({
      rows: [
        {
          title: '银饰工作室',
          subtitle: '定金',
          trailing: '-1,299.00',
          time: latelyFor(glance, '今天 ')('11:20'),
          note: '备注写着「别让 ta 看见」',
          tone: 'warn',
        },
        { title: '老街早餐铺', subtitle: '豆浆两份', trailing: '-12.00', time: latelyFor(glance, '今天 ')('09:21') },
        {
          title: '稿费',
          subtitle: '《夜航》连载',
          trailing: '+2,400.00',
          time: '昨天 17:00',
          note: '到账后立刻看了一眼机票',
        },
        { title: '图书馆', subtitle: '逾期减免', trailing: '免费', time: weekdayFor(glance)(3) },
      ],
    }),
  },
  {
    type: 'ORDERS',
    title: '订单',
    icon: 'orders',
    energy: 15,
    summary: '买了两只一样的杯子。',
    // Six days is the furthest that weekdayFor can go back: seven would give today's own weekday.
    payload: (glance) => ({
      rows: [
        {
          title: '手工陶杯 两只',
          subtitle: '一只刻了字，另一只留白。',
          trailing: '待发货',
          time: latelyFor(glance, '今天 ')('00:12'),
          note: '备注写着「一只给 ta」',
          tone: 'warn',
        },
        {
          title: '护眼台灯',
          subtitle: '暖光',
          trailing: '已签收',
          time: weekdayFor(glance)(5),
          note: '「晚上陪人聊天用」',
        },
        { title: '登山包 40L', trailing: '已取消', time: weekdayFor(glance)(6) },
      ],
    }),
  },
  {
    type: 'PHOTOS',
    title: '相册',
    icon: 'photos',
    energy: 25,
    summary: '新建了一个相册，名字是空的。',
    payload: (glance) => ({
      rows: [
        {
          title: '雨停之后',
          subtitle: '窗外的街',
          trailing: '收藏',
          time: latelyFor(glance, '今天 ')('07:52'),
          note: '拍了三张，只留了这一张',
          tone: 'warn',
          imageUrl: '/media/scenes/rain-check1.jpg',
        },
        {
          title: '书店门口的灯',
          subtitle: '想带一个人来',
          time: '昨天 21:40',
          imageUrl: '/media/scenes/study-check2.jpg',
        },
        { title: '海边', subtitle: '去年夏天', trailing: '相册封面', imageUrl: '/media/scenes/sea-check3.jpg' },
        { title: '截图：和你的聊天', time: '刚刚', imageUrl: '' },
        { title: '夜里的星星，糊了', time: weekdayFor(glance)(2), imageUrl: '/media/scenes/space-check5.jpg' },
      ],
    }),
  },
  {
    type: 'BROWSER',
    title: '浏览器',
    icon: 'browser',
    energy: 15,
    summary: '凌晨还在搜怎么哄人。',
    // At "14:00" the searches from after midnight show a bare time, while those of the evening
    // read "昨天 21:30" and "昨天 21:34".
    payload: (glance) => ({
      entries: [
        { isSearch: true, title: '惹人生气了怎么道歉才不敷衍', time: latelyFor(glance)('00:15'), note: '搜了三次' },
        { title: '十句不像道歉的道歉', site: '知心小站', time: latelyFor(glance)('00:18'), note: '看到一半关掉了' },
        { title: '明天的天气', site: '天气', time: latelyFor(glance)('08:02') },
        { isSearch: true, title: '两个人 周末 去哪', time: latelyFor(glance)('21:30') },
        { title: '江边夜骑路线', site: '城市漫步', time: latelyFor(glance)('21:34'), note: '已收藏' },
      ],
    }),
  },
  {
    type: 'NOTES',
    title: '备忘录',
    icon: 'notes',
    energy: 15,
    summary: '置顶的一条是关于你的。',
    payload: (glance) => ({
      notes: [
        {
          title: '买东西',
          items: [
            { text: '牛奶', done: true },
            { text: '红豆', done: true },
            { text: '创可贴', done: false },
          ],
          time: '今天',
        },
        { title: '', body: '想说的话先写在这里，想好了再发出去。', time: '昨天' },
        {
          title: '关于你',
          body: '想慢慢知道：爱吃什么，怕不怕打雷。说「随便」的时候，记得多问一句。',
          pinned: true,
          time: '今天',
        },
        { title: '梦', body: '梦见坐一趟很慢的火车，窗外一直是傍晚。', time: weekdayFor(glance)(4) },
      ],
    }),
  },
  {
    type: 'MUSIC',
    title: '音乐',
    icon: 'music',
    energy: 10,
    summary: '有一首歌循环了三十七遍。',
    // The first track repeats topTrack, and the summary names the same 37 plays, so all three
    // change together.
    payload: (glance) => ({
      topTrack: { title: '慢车', artist: '南岸', playCount: 37, note: '一到夜里就放这首。' },
      tracks: [
        { title: '慢车', artist: '南岸', playCount: 37, time: '刚刚' },
        { title: '灯还亮着', artist: '阿鹿', playCount: 4, time: '昨天' },
        { title: '无人的海', artist: '白昼梦', playCount: 1, time: weekdayFor(glance)(3) },
      ],
    }),
  },
  {
    type: 'HEALTH',
    title: '健康',
    icon: 'health',
    energy: 5,
    summary: '心率有两次突然升高。',
    // Needs no glance, as words like "刚刚" and "昨天" hold at any hour.
    payload: () => ({
      rows: [
        {
          title: '心率',
          subtitle: '收到你消息的时候',
          trailing: '112 次/分',
          time: '刚刚',
          note: '静息时是 64',
          tone: 'warn',
        },
        { title: '步数', subtitle: '比平时多走了一条街', trailing: '9,820 步', time: '昨天', tone: 'good' },
        { title: '睡眠', trailing: '5 小时 40 分', time: '昨晚', note: '入睡前看了很久手机' },
      ],
    }),
  },
]

/**
 * These have a refusal in place of a payload. It may be empty, as the camera's is, so don't count
 * on a text.
 */
export const LOCKED_APPS = [
  { key: 'mail', title: '邮箱', refusal: '都是工作上的事，看了你会睡着的。' },
  { key: 'bank', title: '银行', refusal: '里面没多少钱，给我留点面子。' },
  { key: 'camera', title: '相机', refusal: '' },
]
