/** Name, price in energy, and description. */
type Prices = Record<string, [name: string, price: number, description?: string]>

/**
 * The keys are the codes that a letter's stationeryCode refers to. The three plain papers cost 0,
 * the others 100.
 */
export const PAPER_PRICES: Prices = {
  PLAIN_IVORY: ['素白', 0, '干净的无纹理信纸'],
  PLAIN_BLUSH: ['浅粉', 0, '柔和的无纹理信纸'],
  PLAIN_MIST: ['薄雾', 0, '清淡的无纹理信纸'],
  MOON: ['月下笺', 100, '适合安静而郑重的话'],
  SAKURA: ['樱雾笺', 100, '像一封春日来信'],
  AURORA: ['极光笺', 100, '写下没能说出的心事'],
  INK: ['墨夜笺', 100, '适合很长的夜'],
  LEMON: ['柠檬笺', 100, '收下今日好心情'],
  PICNIC: ['野餐笺', 100, '像草地上写完的信'],
}

/**
 * Looked up by stampCode. The entries leave out the description, which the tuple type makes
 * optional.
 */
export const STAMP_PRICES: Prices = {
  STAR: ['星轨邮票', 0],
  FLOWER: ['花信邮票', 0],
  WAVE: ['远海邮票', 0],
  CLOCK: ['时针邮票', 0],
  STRAWBERRY: ['草莓邮票', 10],
  CLOUD: ['云朵邮票', 10],
  TRAIN: ['慢车邮票', 10],
  LUCKY: ['幸运邮票', 10],
}

/**
 * Ages are kept in days rather than dates, so the samples don't grow older with the calendar.
 */
interface LetterSketch {
  /** The name of the friend who receives it. */
  name: string
  subject: string
  body: string
  /**
   * Has to be a key of PAPER_PRICES. The type is a plain string, so the compiler won't catch a
   * misspelt code.
   */
  stationeryCode: string
  stampCode: string
  replyRequested: boolean
  /**
   * Falls through the list, 50, 12, 2, 1, which keeps the oldest letter first.
   */
  daysAgo: number
  /** The number of days until it arrives. */
  inDays: number
  /**
   * Stays false while a letter is on its way, as for the one sent 1 day ago that takes 7.
   */
  isRead: boolean
}

/** Letters of 晚风有信, the oldest first. */
export const SAMPLE_LETTERS: readonly LetterSketch[] = [
  {
    name: '陈皮',
    subject: '关于罐头的正式通知',
    body: '陈皮先生：\n\n经清点，本月罐头少了三个。请于收信后三日内说明去向，逾期将改喂干粮。',
    stationeryCode: 'PLAIN_IVORY',
    stampCode: 'CLOUD',
    replyRequested: false,
    daysAgo: 50,
    inDays: 0,
    isRead: true,
  },
  {
    name: '季明川',
    subject: '第二小节',
    body: '季老师，我又练了一晚上第二小节。\n\n这次我听出来了，是左手慢了半拍。下次见面弹给你听，你先别皱眉。',
    stationeryCode: 'AURORA',
    stampCode: 'CLOCK',
    replyRequested: true,
    daysAgo: 12,
    inDays: 1,
    isRead: true,
  },
  {
    name: '沈砚',
    subject: '给冬天的你',
    body: '沈砚：\n\n今天路过书店，灯已经关了。我站了一会儿，想起你说冬天的姜茶要煮够二十分钟。\n\n有些话当面总是说得太快，写下来就慢了。谢谢你一直给我留灯。',
    stationeryCode: 'SAKURA',
    stampCode: 'STAR',
    replyRequested: true,
    daysAgo: 2,
    inDays: 0,
    isRead: false,
  },
  {
    name: '渡鸦七号',
    subject: '等你飞到的时候',
    body: '这封信定在一周以后送到。\n\n到那时你应该又近了一点点。告诉我，窗外是什么颜色的？',
    stationeryCode: 'INK',
    stampCode: 'TRAIN',
    replyRequested: true,
    daysAgo: 1,
    inDays: 7,
    isRead: false,
  },
]
