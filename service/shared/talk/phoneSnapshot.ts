/*
 * Assembles the contents of an agent's phone from one PhoneLife: chats and calls come from the
 * shared phone helpers, the rest from the agent's days, something told earlier and the fixed lists
 * here. Entries without text are left out, so sections can vary in length.
 */
import { callsOn, type PhoneLife, threadsOn } from '../phoneLife'

/** They fit every agent, like all texts here that aren't the agent's own. */
const LOCK_SCREENS = [
  { lockScreenMessage: '有几句话写了又删，还是想当面说。', mood: '有点想你' },
  { lockScreenMessage: '别翻太快，有一条是留给你的。', mood: '假装没事' },
  { lockScreenMessage: '没有新消息。刚才又看了一遍。', mood: '在等' },
  { lockScreenMessage: '密码没换，还是那个日子。', mood: '心情不错' },
]
/**
 * Two of these are shown together, so the list needs at least two entries for the queries to
 * differ.
 */
const SEARCHES = [
  '怎样安慰人才不显得敷衍',
  '想说的话太多，先说哪一句',
  '睡前不看手机的办法',
  '送什么不会显得太隆重',
  '为什么一笑就停不下来',
]
const SONGS = [
  { title: '灯还亮着', reason: '睡不着的时候总想听' },
  { title: '慢一点回家', reason: '走路的时候刚好' },
  { title: '下次见面之前', reason: '单曲循环到了天亮' },
]

/** What users see when they look through an agent's phone from the chat. */
export function writePhoneSnapshot(life: PhoneLife, userName: string) {
  // Each day feeds a different section: the first a note, the second a diary page, the third a
  // favourite. A missing day gets the default that isWritten and the check on third look for, so
  // its entry disappears instead of showing up blank.
  const [first = '', second = '', third = ''] = life.days
  // Undefined if nothing was told; the pinned note then uses its stock text and so is shown either
  // way.
  const kept = life.told.at(-1)
  const [lockScreen] = life.from(LOCK_SCREENS)
  const [today, yesterday] = life.from(SEARCHES)
  const [song] = life.from(SONGS)
  const isWritten = ({ body }: { body: string }) => body !== ''
  return {
    ...lockScreen,
    chats: threadsOn(life, userName).filter(({ messages }) => messages.length > 0),
    calls: callsOn(life, userName),
    notes: [
      {
        title: `关于${userName}`,
        body: kept ? `说过：「${kept}」` : '说“没事”的时候，记得多问一句。\n话没说完的时候，不要打断。',
        updatedAt: '今天',
        pinned: true,
      },
      { title: '随手记', body: first, updatedAt: '昨天', pinned: false },
    ].filter(isWritten),
    searches: [
      { query: today, time: '今天' },
      { query: yesterday, time: '昨天' },
    ],
    calendar: [{ title: `和${userName}说说话`, startAt: '明天', location: '老地方', note: '别迟到。' }],
    music: [
      { title: '没有名字的调子', artist: life.agent.name, listenedAt: '昨晚', reason: '自己哼的，录得很轻' },
      { ...song, artist: '佚名', listenedAt: '前天' },
    ],
    diary: [
      { date: '昨天', title: '这一天', body: life.tell('yesterday') },
      { date: '上周', title: '小事', body: second },
    ].filter(isWritten),
    favorites: [
      { title: '如何照顾一个嘴硬的人', source: '文章', excerpt: '先递水，再递台阶。', savedAt: '上周' },
      ...(third ? [{ title: '舍不得删的一句', source: '备忘录', excerpt: third, savedAt: '前天' }] : []),
    ],
  }
}
