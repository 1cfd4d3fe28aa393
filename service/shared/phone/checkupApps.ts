/*
 * Turns what is known of an agent's life into the content of the apps on its phone. Each entry of
 * `APPS` pairs fixed texts with a `payload` function, which gets a `PhoneLife` and returns JSON.
 * The larger payloads have their own builders, which mix deeds, talk and told lines with fixed
 * rows. Stays and screen time are reckoned from `life.at` and not from a clock, so payloads built
 * from the same life agree on the moment.
 */
import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import type { JsonObject } from '@/core/json'
import { callsOn, clockOf, lately, type PhoneLife, threadsOn, timeSeen } from '../phoneLife'

const MINUTE = 60_000

/** Minutes since midnight in China. */
const minutesInto = (time: number) => Math.floor(time / MINUTE + 8 * 60) % (24 * 60)
/** The part of a daily number of minutes that has passed by then. */
const minutesOf = ({ at }: PhoneLife, ofDay: number) => Math.round((ofDay * minutesInto(at)) / 1440)

/**
 * An app on an agent's phone, as the report shows it. "你" is the user, who may have met the agent only today. Texts
 * that aren't the agent's own must fit everybody: a cat, a guard at an old court, the mind of a spaceship.
 */
export interface CheckupApp {
  readonly type: string
  readonly title: string
  readonly icon: string
  readonly energy: number
  /**
   * Fixed text that is independent of the payload, so it has to stay true whatever the agent's
   * life holds.
   */
  readonly summary: string
  payload(life: PhoneLife): JsonObject
}

/** Roads in the city where many agents live. The app's map has the same names. */
export const ROADS = ['和平路', '青槐街', '梧桐巷', '临水街', '文昌北路']
/** The same for agents who live elsewhere: on a ship, at a court, in the woods. */
const WAYS = ['常走的路', '来时的路', '回去的路', '没走过的路']
/** Converts a place on the drawn map to one on the real map. */
const onMap = ({ x, y }: { x: number; y: number }) => ({
  lat: 30.6577 + (0.4 - y) * 0.016,
  lon: 104.068 + (x - 0.5) * 0.026,
})
/**
 * Halfway between the smallest and the largest number, not the average: 0.14, 0.3 and 0.62 give
 * 0.38. An empty list would give NaN, but the way has at least two places.
 */
const middleOf = (numbers: readonly number[]) => (Math.min(...numbers) + Math.max(...numbers)) / 2
/**
 * Positions on the drawn map as fractions of its size, in the order of the stops. Five are enough:
 * the home, at most three dates and the present place.
 */
const SPOTS = [
  [0.14, 0.12],
  [0.3, 0.34],
  [0.62, 0.3],
  [0.66, 0.64],
  [0.36, 0.82],
] as const

/** The agent's way through the day, which ends where it is now. */
function locate(life: PhoneLife): JsonObject {
  const { at, deeds, livesInCity } = life
  // `minutesInto` drops the seconds, so this keeps them: at 10:15:30 it yields 00:00:30.
  const midnight = at - minutesInto(at) * MINUTE
  const dates = deeds
    .filter((deed) => deed.kind === 'date' && chinaDay(deed.at) === chinaDay(at))
    .map((deed) => ({ name: deed.name, category: '和你一起', note: '', since: deed.at }))
  // Must be in order of time, because a stay ends when the next stop begins. The last stop began
  // 40 minutes ago, but not before the latest date or midnight. At 15:00 with a date since 14:00,
  // the agent was home for 840 minutes, on the date for 20 and here for 40. If the date began at
  // 14:50, its stay is 0 and the last one 10.
  const way = [
    { name: '住处', category: '', note: life.tell('abode'), since: midnight },
    ...dates.slice(-3),
    {
      name: '老地方',
      category: '',
      // only the first sentence, because the rest speaks to the user
      note: /^[^。！？]*[。！？]?/.exec(life.tell('doing'))?.[0] ?? '',
      since: Math.max(dates.at(-1)?.since ?? midnight, at - 40 * MINUTE),
    },
  ]
  // Replaces the internal `since` with a clock time and a length of stay; the last stay runs until
  // now. Agents outside the city get no `lat` and `lon` at all, since spreading `false` adds
  // nothing.
  const places = way.map(({ since, ...place }, index) => {
    const [x, y] = SPOTS[index] ?? [0.5, 0.5]
    return {
      ...place,
      time: clockOf(since),
      stayMinutes: Math.floor(((way[index + 1]?.since ?? at) - since) / MINUTE),
      x,
      y,
      ...(livesInCity && onMap({ x, y })),
    }
  })
  // The middle of the area that the stops cover, so that several stops close together don't pull
  // the map towards them.
  const centre = onMap({ x: middleOf(places.map(({ x }) => x)), y: middleOf(places.map(({ y }) => y)) })
  return {
    currentPlace: places.at(-1)?.name ?? '',
    updatedAt: writeChinaTime(at).slice(5, 16).replace('T', ' '),
    roads: livesInCity ? ROADS : WAYS,
    routePoints: places.map(({ x, y }) => ({ x, y })),
    places,
    hasRealMap: livesInCity,
    ...(livesInCity && { centerLat: centre.lat, centerLon: centre.lon }),
  }
}

/**
 * Signs are from the agent's side: a present worth 50 coins is its expense, "-50", and coins from
 * other deeds are "+50". Deeds without coins are left out here. The fixed last row keeps the list
 * from being empty.
 */
const billsOn = (life: PhoneLife): JsonObject[] => [
  ...life.deeds
    .filter(({ coins }) => coins)
    .toReversed()
    .map(({ kind, coins, at }) => ({
      title: kind === 'present' ? '给你的' : '你给的',
      subtitle: '虚拟币',
      trailing: `${kind === 'present' ? '-' : '+'}${coins}`,
      time: timeSeen(at, life),
    })),
  {
    title: '最舍得花的一笔',
    subtitle: life.tell('favourite') || '留给喜欢的东西',
    trailing: '记在账上',
    time: '昨天',
  },
]

/**
 * The counterpart of `billsOn`: gifts and presents without coins are things, so they are orders.
 * Dates and games never appear here.
 */
const ordersOn = (life: PhoneLife): JsonObject[] => [
  ...life.deeds
    .filter(({ kind, coins }) => !coins && (kind === 'gift' || kind === 'present'))
    .toReversed()
    .map(({ kind, name, at }) => ({
      title: name,
      subtitle: kind === 'gift' ? '你送的' : '送给你的',
      trailing: kind === 'gift' ? '已收好' : '已送到',
      time: timeSeen(at, life),
    })),
  { title: '想送你的一样东西', subtitle: '挑了很久，还没有挑好。', trailing: '还没下单', time: '', tone: 'warn' },
]

/**
 * A moment gives one row for each of its images, and none if it has no images. The screenshot
 * needs at least one message, and takes the time of the last one. The album's cover is always the
 * last row.
 */
const photosOn = (life: PhoneLife): JsonObject[] => [
  ...life.moments.flatMap(({ text, images, location, createdAt }) =>
    images.map((imageUrl) => ({ title: text, subtitle: location, time: timeSeen(createdAt, life), imageUrl })),
  ),
  ...life.deeds
    .filter(({ kind }) => kind === 'date')
    .toReversed()
    .map(({ name, at }) => ({ title: `和你在${name}`, time: timeSeen(at, life), tone: 'warn' })),
  ...(life.talk.length > 0 ? [{ title: '截图：和你的聊天', time: timeSeen(life.talk.at(-1)?.at ?? 0, life) }] : []),
  ...(life.agent.portrait
    ? [{ title: '一抬头就看得见', imageUrl: `/media/scenes/${life.agent.portrait.scene}-${life.agent.id}9.jpg` }]
    : []),
  { title: '自己', trailing: '相册封面', imageUrl: life.agent.pictureUrl },
]

/**
 * The remainder keeps the places 2 and 3 inside a short list: three texts give places 2 and 0.
 * With a single text both are place 0, and the set keeps it once. With no texts the result is an
 * empty string, which the filter at the end removes.
 */
const notesOn = (life: PhoneLife): JsonObject[] => {
  // the first texts are already in its messages to others
  const thoughts = new Set([2, 3].map((place) => life.days[place % life.days.length] ?? ''))
  const together = life.deeds.flatMap(({ kind, name }) =>
    kind === 'date' ? `去过${name}` : kind === 'game' ? `玩过${name}` : [],
  )
  // Repeated dates and games are merged before the last four are taken, so they don't crowd out
  // others. The filter drops notes that have neither a body nor items, such as the shared list of
  // an agent who has done nothing with the user yet. The pinned note always stays, because it has
  // a body to fall back on.
  return [
    {
      title: '关于你',
      body:
        life.told
          .slice(-3)
          .map((text) => `你说过：「${text}」`)
          .join('\n') || '说「随便」的时候，记得多问一句。话没说完的时候，不要打断。',
      pinned: true,
      time: '今天',
    },
    { title: '和你一起', items: [...new Set(together)].slice(-4).map((text) => ({ text, done: true })), time: '' },
    { title: '昨天', body: life.tell('yesterday'), time: '今天' },
    ...[...thoughts].map((body) => ({ title: '随手记', body, time: '上周' })),
  ].filter(({ body, items }) => body || items?.length)
}

function searchesOn(life: PhoneLife): JsonObject[] {
  // Takes the words before the first full stop, question mark, exclamation mark or ellipsis:
  // "怕黑。别笑" gives "怕黑", and the search becomes "怕黑，怎么办". If there are none, `fear` is empty and
  // that search is left out.
  const [fear = ''] = /^[^。！？…]+/.exec(life.tell('afraid')) ?? []
  return [
    { isSearch: true, title: '怎么听人说话，才不算敷衍', time: lately(life, '00:15'), note: '搜了三次' },
    ...(fear ? [{ isSearch: true, title: `${fear}，怎么办`, time: lately(life, '00:32') }] : []),
    { title: '你的主页', site: '澜汀', time: lately(life, '08:02'), note: '看了两遍' },
  ]
}

export const APPS: readonly CheckupApp[] = [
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
    summary: '置顶的只有你。',
    payload: (life) => ({ threads: threadsOn(life, '你（置顶）') }),
  },
  {
    type: 'CALLS',
    title: '电话',
    icon: 'calls',
    energy: 10,
    summary: '通话不多。',
    payload: (life) => ({ calls: callsOn(life) }),
  },
  {
    type: 'ACTIVITY',
    title: '应用使用',
    icon: 'activity',
    energy: 10,
    summary: '看得最多的是微聊。',
    // The four apps add up to the 233 minutes of a whole day (125 + 64 + 41 + 3), so change them
    // together. Each number is scaled and rounded by itself, so the sum can be slightly off: at
    // noon the total is 117, but the apps make 118.
    payload: (life) => ({
      screenTimeMinutes: minutesOf(life, 233),
      apps: [
        { name: '微聊', minutes: minutesOf(life, 125), lastUsed: '刚刚', detail: '多数时候只看了一眼' },
        { name: '备忘录', minutes: minutesOf(life, 64), lastUsed: lately(life, '00:40'), detail: '写了又删' },
        { name: '音乐', minutes: minutesOf(life, 41), lastUsed: lately(life, '00:20'), detail: '单曲循环' },
        { name: '相册', minutes: minutesOf(life, 3), lastUsed: '', detail: '' },
      ],
    }),
  },
  {
    type: 'PAYMENTS',
    title: '账单',
    icon: 'payments',
    energy: 15,
    summary: '每一笔都记着。',
    payload: (life) => ({ rows: billsOn(life) }),
  },
  {
    type: 'ORDERS',
    title: '订单',
    icon: 'orders',
    energy: 15,
    summary: '有一样东西挑了很久。',
    payload: (life) => ({ rows: ordersOn(life) }),
  },
  {
    type: 'PHOTOS',
    title: '相册',
    icon: 'photos',
    energy: 25,
    summary: '照片不多，都留了很久。',
    payload: (life) => ({ rows: photosOn(life) }),
  },
  {
    type: 'BROWSER',
    title: '浏览器',
    icon: 'browser',
    energy: 15,
    summary: '夜里搜过怎么听人说话。',
    payload: (life) => ({ entries: searchesOn(life) }),
  },
  {
    type: 'NOTES',
    title: '备忘录',
    icon: 'notes',
    energy: 15,
    summary: '置顶的一条是关于你的。',
    payload: (life) => ({ notes: notesOn(life) }),
  },
  {
    type: 'MUSIC',
    title: '音乐',
    icon: 'music',
    energy: 10,
    summary: '有一段循环了三十七遍。',
    // The summary above names the same 37 plays in words, so the numbers must change together.
    payload: ({ agent: { name } }) => ({
      topTrack: { title: '没有名字的调子', artist: name, playCount: 37, note: '自己哼的，录得很轻。' },
      tracks: [
        { title: '没有名字的调子', artist: name, playCount: 37, time: '刚刚' },
        { title: '灯还亮着', artist: '佚名', playCount: 4, time: '昨天' },
        { title: '很远的地方', artist: '佚名', playCount: 1, time: '上周' },
      ],
    }),
  },
  {
    type: 'HEALTH',
    title: '健康',
    icon: 'health',
    energy: 5,
    summary: '和你说话的时候，精神最好。',
    // Rows without a subtitle are dropped, so an agent that tells nothing about its age or fears
    // just has fewer rows.
    payload: (life) => ({
      rows: [
        { title: '精神', subtitle: '和你说话的时候最好', time: '刚刚', tone: 'good' },
        { title: '年纪', subtitle: life.tell('age') },
        { title: '喜欢的', subtitle: life.tell('favourite') },
        { title: '怕的', subtitle: life.tell('afraid'), tone: 'warn' },
      ].filter(({ subtitle }) => subtitle),
    }),
  },
]

/**
 * These have a refusal instead of a payload, so there is no content to build for them.
 */
export const LOCKED_APPS = [
  { key: 'mail', title: '邮箱', refusal: '有几封还没写完，写好了再给你看。' },
  { key: 'bank', title: '银行', refusal: '里面没多少，留点面子。' },
  { key: 'camera', title: '相机', refusal: '' },
]
