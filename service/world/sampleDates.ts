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

/** What an agent does and says in a date, by turns. */
export const DATE_MOMENTS = [
  {
    scene: '门被风推开一点，铃铛响了一声。',
    action: '往旁边挪了挪，给你让出靠窗的位置。',
    line: '你来了。我刚才还在想，你会先看到我，还是先看到这盏灯。',
    choices: ['先看到你。', '灯挺亮的。', '等很久了吗？'],
  },
  {
    scene: '外面有人笑着跑过去，脚步声很快远了。',
    action: '低头笑了一下，把手里的东西递过来一半。',
    line: '尝一口？不好吃的话，算我的。',
    choices: ['分我一半。', '你先吃。'],
  },
  {
    scene: '灯光暗下来一点，四周忽然安静。',
    action: '声音放轻了。',
    line: '今天最好的一件事，大概就是现在。',
    choices: ['我也这么觉得。', '才刚开始呢。'],
  },
  {
    scene: '远处的钟敲了九下。',
    action: '看了一眼时间，又装作没看见。',
    line: '再坐一会儿吧，最后一班车还早。',
    choices: ['那就再坐一会儿。', '走一走？'],
  },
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

export const DATE_WEATHER = {
  code: 'NIGHT_RAIN',
  name: '小雨',
  temperature: 16,
  description: '带把伞，路面会反光',
  iconKey: 'drizzle',
}
