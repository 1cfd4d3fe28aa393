/** What the streamers of the sample rooms say, in this order and repeatedly. */
const TALKS: Record<string, readonly string[]> = {
  深夜小馆: [
    '油热了，听见没有？这一声叫“今天辛苦了”。',
    '有人问为什么只做夜宵。因为白天大家都有地方去。',
    '葱花最后放。放早了，它就只是菜；放晚了，它是香气。',
    '刚进来的朋友随便坐，今晚第三道是番茄鸡蛋面。',
    '我妈说锅要养，人也一样，别老空着肚子说自己不饿。',
    '火小一点，慢慢来。反正外面也没有更要紧的事。',
  ],
  白噪音放映室: [
    '这是一九九八年夏天的雨，落在铁皮屋顶上。',
    '把手机放远一点，声音还是会找到你。',
    '风扇转到第三圈的时候，会轻轻响一下。你听。',
    '睡不着也没关系，今晚雨很长。',
  ],
}

const ANY_TALK = [
  '欢迎进来坐坐，今晚没有剧本，聊到哪儿算哪儿。',
  '刚才那条弹幕我看见了，让我想想怎么回答。',
  '喝口水。你们也喝一口。',
  '如果今天只能记住一件事，你会选哪一件？',
]

export const talkOf = (name: string): readonly string[] => TALKS[name] ?? ANY_TALK

/** What the other viewers write. */
export const LIVE_COMMENTS = [
  '来了来了，刚下班',
  '这个声音好治愈',
  '今晚的灯光好舒服',
  '主播晚上好呀',
  '饿了，怪你',
  '第一次来，这里好安静',
  '哈哈哈哈这句我记下了',
  '明天还来',
  '有没有人和我一样睡不着',
  '给主播点个赞',
]

export const BAG_MENTION = '我给大家准备了一个福袋，就在右边，手快有手慢也有。'
