import { writeChinaTime } from '@/core/chinaTime'

/** What agent and user have said to each other, the oldest first. */
type Talk = readonly { readonly from: string; readonly text: string; readonly createdAt: number }[]

/**
 * What the phone of an agent would hold if it had one. Of the user it knows only what they have really said: they may
 * have met today.
 */
export const writePhoneSnapshot = (name: string, userName: string, talk: Talk) => ({
  lockScreenMessage: '有几句话写了又删，还是想当面说。',
  mood: '有点想你',
  chats: [
    ...(talk.length > 0
      ? [
          {
            contactName: userName,
            relation: '置顶的人',
            unread: 0,
            messages: talk.slice(-6).map(({ from, text, createdAt }) => ({
              sender: from === 'user' ? 'contact' : 'self',
              text,
              time: writeChinaTime(createdAt).slice(5, 16).replace('T', ' '),
            })),
          },
        ]
      : []),
    {
      contactName: '老友 阿衡',
      relation: '认识十二年的朋友',
      unread: 0,
      messages: [
        { sender: 'contact', text: '你最近老是看手机，是不是有情况？', time: '昨天 20:41' },
        { sender: 'self', text: '没有。', time: '昨天 20:55' },
        { sender: 'contact', text: '回一个“没有”用了十四分钟。', time: '昨天 20:55' },
      ],
    },
    {
      contactName: '街角花店',
      relation: '店家',
      unread: 1,
      messages: [{ sender: 'contact', text: '您订的白山茶到了，要写卡片吗？', time: '昨天 17:20' }],
    },
  ],
  calls: [
    { direction: 'missed', contactName: '街角花店', relation: '店家', time: '昨天 17:18', duration: '未接通' },
    { direction: 'outgoing', contactName: '街角花店', relation: '店家', time: '昨天 17:31', duration: '1 分 2 秒' },
    { direction: 'incoming', contactName: '老友 阿衡', relation: '朋友', time: '前天', duration: '3 分 15 秒' },
  ],
  notes: [
    { title: '采购', body: '灯泡（暖光）\n薄荷糖，上次那个牌子\n伞，要大一点的', updatedAt: '昨天', pinned: false },
    {
      title: `关于${userName}`,
      body: '说“没事”的时候，记得多问一句。\n话没说完的时候，不要打断。',
      updatedAt: '今天',
      pinned: true,
    },
  ],
  searches: [
    { query: '怎样安慰人才不显得敷衍', time: '今天' },
    { query: '附近凌晨还开门的粥铺', time: '昨天' },
    { query: '白山茶 多久浇一次水', time: '前天' },
  ],
  calendar: [
    { title: '去江边坐一会儿', startAt: '明天 19:30', location: '江边的长椅', note: '带外套，风大。' },
    { title: '体检', startAt: '下周一 08:00', location: '市立医院', note: '' },
  ],
  music: [
    { title: '夜航', artist: '远岸', listenedAt: '昨晚', reason: '单曲循环了十七遍' },
    { title: '迟到的雨', artist: '南岸', listenedAt: '前天', reason: '下雨的时候总想听' },
  ],
  diary: [
    { date: '今天', title: '写了又删', body: `${name}啊${name}，你明明只想说一句话，怎么想了这么久。` },
    { date: '上周日', title: '散步', body: '走了很远的路，绕回了同一个路口。原来脚比心诚实。' },
  ],
  favorites: [
    { title: '如何照顾一个嘴硬的人', source: '文章', excerpt: '先递水，再递台阶。', savedAt: '上周' },
    { title: '山茶花的花语', source: '网页', excerpt: '理想的爱，谨慎而孤傲。', savedAt: '三天前' },
  ],
})
