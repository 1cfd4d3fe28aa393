export const DATE_PLACES = [
  ['CAFE', '雨巷咖啡馆', '窗边的位子还空着', 60, '#F1C86C'],
  ['BOOKSTORE', '旧书店', '纸页和木头的味道', 60, '#F4D59B'],
  ['PARK', '河畔公园', '风从桥那边过来', 50, '#79C49B'],
  ['AQUARIUM', '深蓝水族馆', '在水下说悄悄话', 80, '#8DEBFF'],
  ['MALL', '星河百货', '灯一层一层亮上去', 70, '#FF8FB8'],
  ['ARCADE', '霓虹游戏厅', '再投一枚就赢', 70, '#54FFF4'],
  ['NIGHT_MARKET', '灯笼夜市', '烟火气正浓', 60, '#FFD26A'],
  ['CINEMA', '末场影院', '片尾曲响起也不走', 80, '#FF8C74'],
  ['ROOFTOP', '城市天台', '离星星近一点', 90, '#B3A8FF'],
].map(([code, name, subtitle, energyCost, accentHex]) => ({
  code: String(code),
  name: String(name),
  subtitle: String(subtitle),
  energyCost: Number(energyCost),
  accentHex: String(accentHex),
}))

export type DatePlace = (typeof DATE_PLACES)[number]

/** What happens around the two during a date, by place. Each is used once. */
export const DATE_SCENES: Readonly<Record<string, readonly string[]>> = {
  CAFE: [
    '门被风推开一点，铃铛响了一声。',
    '咖啡机吐出一口白气，邻桌有人把糖罐碰翻了。',
    '雨贴着玻璃往下走，街灯在里面化开。',
    '店员换了一张唱片，前奏很长。',
  ],
  BOOKSTORE: [
    '木地板响了一声，灰尘在灯下慢慢转。',
    '有人抽走一本书，旁边那本跟着歪了过去。',
    '窗外的雨小了，屋里只剩翻页的声音。',
    '店主在柜台后面打了个盹，眼镜滑到了鼻尖。',
  ],
  PARK: [
    '风从桥那边过来，河面的灯碎了又合上。',
    '一只狗拖着绳子跑过，后面追着一个笑得直不起腰的人。',
    '长椅还有一点潮，树叶上的水滴下来，正好落在两个人中间。',
    '对岸有人在吹口琴，总在同一个地方停下。',
  ],
  AQUARIUM: [
    '一条鳐鱼从头顶滑过去，像一片慢下来的云。',
    '水光落在墙上，晃得人说话都轻了。',
    '小孩把脸贴在玻璃上，里面的鱼也把脸贴了过来。',
    '水母一张一合，整个厅里没有人出声。',
  ],
  MALL: [
    '扶梯往上走，灯一层一层亮起来。',
    '橱窗里的模特换了新大衣，标价牌还在晃。',
    '广播里在找一位走丢的小朋友，没过多久又说找到了。',
    '中庭的喷泉忽然高了一截，围着的人一起往后退。',
  ],
  ARCADE: [
    '机器叮叮当当地响，屏幕的光一会儿蓝，一会儿红。',
    '隔壁有人抓到了娃娃，全场都听见了。',
    '最后一枚游戏币在掌心里，有点烫。',
    '投篮机的倒计时开始了，十、九、八。',
  ],
  NIGHT_MARKET: [
    '灯笼一盏接一盏，油锅里“滋”的一声。',
    '卖糖画的老人手一抖，龙多了一只脚。',
    '人群挤过来，又散开，袖子蹭着袖子。',
    '收摊的铃响了第一遍，谁也没有动。',
  ],
  CINEMA: [
    '灯暗下去，前排的人影矮了一截。',
    '爆米花在黑暗里响得特别清楚。',
    '银幕亮了一下，照见旁边那个人的侧脸。',
    '片尾的字幕往上走，没有人站起来。',
  ],
  ROOFTOP: [
    '城市在脚下亮着，远得像别人的事。',
    '风很大，说话要靠近一点才听得清。',
    '一架飞机慢慢划过去，尾灯闪了很久。',
    '水箱后面有只猫，看了你们一眼，又趴了回去。',
  ],
}

/** What an agent does on a date, wherever the two are. */
export const DATE_ACTS = [
  '往旁边挪了挪，给你让出位置。',
  '低头笑了一下。',
  '声音放轻了。',
  '看了一眼时间，又装作没看见。',
  '往你这边靠了靠。',
  '替你挡了一下旁边挤过来的人。',
  '顺着你的目光看过去。',
  '把外套的拉链拉到了最上面。',
  '想说什么，又先笑了。',
  '偏过头，等你把话说完。',
]
/** What an agent does when the date ends. */
export const PARTING_ACTS = ['站住了，没有再往前走。', '朝你点了点头。', '往回走了两步，又转过身来。']

/** Suggested answers for the user: to the greeting, to a question, and to anything else. */
export const ANSWERS_TO_GREETING = ['等很久了吗？', '这里真好看。']
export const ANSWERS_TO_QUESTION = ['你呢？', '你先说。']
export const ANSWERS = [
  ['后来呢？', '真的吗？'],
  ['你在想什么？', '给我讲件小事。'],
  ['和你待着，挺开心的。', '你平时喜欢什么？'],
]

export const DATE_GOODS = [
  ['HOT_COFFEE', '热拿铁', '杯壁有点烫，刚好暖手', 12, '#F1C86C'],
  ['FLOWER_BOUQUET', '一小束洋桔梗', '用旧报纸包着', 28, '#FF8FB8'],
  ['PHOTO_STRIP', '大头贴', '四格里总有一格在笑场', 18, '#8FC7FF'],
  ['PAPER_LANTERN', '纸灯笼', '里面的光会慢慢变暗', 20, '#FFD26A'],
].map(([code, name, description, priceCoins, accentHex]) => ({
  code: String(code),
  name: String(name),
  description: String(description),
  priceCoins: Number(priceCoins),
  accentHex: String(accentHex),
}))

export const CITY_WEATHER = {
  code: 'BROKEN_CLOUDS',
  name: '多云间晴',
  temperature: 16,
  description: '有的街下着雨，有的街看得见月亮',
  // a moon among clouds fits places with rain and places with a clear sky
  iconKey: 'cloudy_night',
}
const RAIN = {
  code: 'NIGHT_RAIN',
  name: '小雨',
  temperature: 16,
  description: '带把伞，路面会反光',
  iconKey: 'drizzle',
}
const CLEAR = { code: 'CLEAR_NIGHT', name: '晴', temperature: 16, description: '抬头就有月亮', iconKey: 'clear_night' }

/** The weather at places whose pictures show rain or a clear sky. The others have the city's weather. */
const PLACE_WEATHER: Readonly<Record<string, typeof CITY_WEATHER>> = {
  CAFE: RAIN,
  BOOKSTORE: RAIN,
  PARK: CLEAR,
  NIGHT_MARKET: CLEAR,
  ROOFTOP: CLEAR,
}
export const weatherAt = ({ code }: DatePlace) => PLACE_WEATHER[code] ?? CITY_WEATHER
