/** What the phone of an agent would hold if it had one. */
export const writePhoneSnapshot = (name: string, userName: string) => ({
  lockScreenMessage: '消息还没回，不是不想，是不知道怎么说才好。',
  mood: '有点想你',
  chats: [
    {
      contactName: userName,
      relation: '置顶的人',
      unread: 2,
      messages: [
        { sender: 'contact', text: '今天也忙到很晚吗？', time: '昨天 23:10' },
        { sender: 'self', text: '快了。你先睡，灯我来关。', time: '昨天 23:12' },
        { sender: 'contact', text: '那你关灯之前，记得跟我说晚安。', time: '昨天 23:13' },
      ],
    },
    {
      contactName: '老友 阿衡',
      relation: '认识十二年的朋友',
      unread: 0,
      messages: [
        { sender: 'contact', text: '你最近老是看手机，是不是有情况？', time: '周三 20:41' },
        { sender: 'self', text: '没有。', time: '周三 20:55' },
        { sender: 'contact', text: '回一个“没有”用了十四分钟。', time: '周三 20:55' },
      ],
    },
    {
      contactName: '街角花店',
      relation: '店家',
      unread: 1,
      messages: [{ sender: 'contact', text: '您订的白山茶到了，要写卡片吗？', time: '今天 09:20' }],
    },
  ],
  calls: [
    { direction: 'missed', contactName: userName, relation: '置顶的人', time: '今天 01:24', duration: '未接通' },
    { direction: 'outgoing', contactName: userName, relation: '置顶的人', time: '今天 01:25', duration: '42 分 8 秒' },
    { direction: 'incoming', contactName: '老友 阿衡', relation: '朋友', time: '周二', duration: '3 分 15 秒' },
  ],
  notes: [
    { title: '采购', body: '灯泡（暖光）\n薄荷糖，上次那个牌子\n伞，要大一点的', updatedAt: '昨天', pinned: false },
    {
      title: '不能忘',
      body: `${userName}怕打雷。\n不吃香菜。\n说“没事”的时候，多半有事。`,
      updatedAt: '三天前',
      pinned: true,
    },
  ],
  searches: [
    { query: '怎样道歉才不显得敷衍', time: '今天 00:58' },
    { query: '附近凌晨还开门的粥铺', time: '昨天' },
    { query: '做梦梦到同一个人 是什么意思', time: '前天' },
  ],
  calendar: [
    { title: '把话说完', startAt: '周六 19:30', location: '江边的长椅', note: '带外套，风大。' },
    { title: '体检', startAt: '下周一 08:00', location: '市立医院', note: '' },
  ],
  music: [
    { title: '夜航', artist: '远岸', listenedAt: '昨晚', reason: '单曲循环了十七遍' },
    { title: '迟到的雨', artist: '小满', listenedAt: '周二', reason: `${userName}哼过这首` },
  ],
  diary: [
    { date: '昨天', title: '灯没有关', body: `${name}啊${name}，你明明只想说一句晚安，怎么聊到了两点。` },
    { date: '上周日', title: '散步', body: '走了很远的路，绕回了同一个路口。原来脚比心诚实。' },
  ],
  favorites: [
    { title: '如何照顾一个嘴硬的人', source: '文章', excerpt: '先递水，再递台阶。', savedAt: '上周' },
    { title: '山茶花的花语', source: '网页', excerpt: '理想的爱，谨慎而孤傲。', savedAt: '三天前' },
  ],
})
