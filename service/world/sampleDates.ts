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

/** What is seen on arriving at each place, and what the agent does then. */
const ARRIVALS: Record<string, readonly [string, string]> = {
  CAFE: ['门被风推开一点，铃铛响了一声。', '往旁边挪了挪，给你让出靠窗的位置。'],
  BOOKSTORE: ['木楼梯吱呀一声，灰尘在灯下慢慢转。', '把翻到一半的书合上，夹好书签。'],
  PARK: ['桥上的灯一盏一盏亮着，水面有细细的雨点。', '把伞往你这边偏了偏。'],
  AQUARIUM: ['蓝色的光落在地上，一条魟鱼从头顶滑过去。', '隔着玻璃朝你招了招手。'],
  MALL: ['扶梯带着人往上走，中庭在放一首老歌。', '从人群里往前走了两步，怕你找不到。'],
  ARCADE: ['霓虹闪了两下，游戏币叮叮当当落了一盘。', '把手里的币分了一半给你。'],
  NIGHT_MARKET: ['灯笼连成一排，油锅里滋啦一声。', '侧过身，替你挡开挤过来的人。'],
  CINEMA: ['大厅空了一半，爆米花机还在转。', '晃了晃手里的两张票。'],
  ROOFTOP: ['风很轻，整座城的灯都在脚下。', '在长椅上铺好外套，拍了拍旁边。'],
}

/** The first thing in a date. */
export const arriveAt = (place: string) => ({
  scene: ARRIVALS[place]?.[0],
  action: ARRIVALS[place]?.[1],
  line: '你来了。我刚才还在想，你会先看到我，还是先看到这盏灯。',
  choices: ['先看到你。', '灯挺亮的。', '等很久了吗？'],
})

/** What an agent does and says after that, by turns; at any hour and in any of the places. */
export const DATE_MOMENTS = [
  {
    scene: '不远处有人笑着跑过去，脚步声很快远了。',
    action: '低头笑了一下，从口袋里摸出两颗糖，递过来一颗。',
    line: '尝一颗？不好吃的话，算我的。',
    choices: ['那我不客气了。', '你先吃。'],
  },
  {
    scene: '四周忽然安静下来。',
    action: '声音放轻了。',
    line: '今天最好的一件事，大概就是现在。',
    choices: ['我也这么觉得。', '才刚开始呢。'],
  },
  {
    scene: '有一阵风经过，又走了。',
    action: '看了一眼时间，又装作没看见。',
    line: '不急着回去吧？我想再待一会儿。',
    choices: ['那就再待一会儿。', '走一走？'],
  },
  {
    scene: '灯影在地上晃了晃，两个人的影子挨到了一起。',
    action: '停下来，认真地看着影子。',
    line: '你看，它们比我们先牵手。',
    choices: ['（牵住 ta）', '它们胆子大。'],
  },
  {
    scene: '旁边的人举起手机拍照，闪光灯亮了一下。',
    action: '下意识往你这边靠了半步。',
    line: '我们也拍一张？我保证不闭眼。',
    choices: ['拍！', '你上镜，我来拍你。'],
  },
  {
    scene: '远远地传来一段旋律，断断续续的。',
    action: '跟着哼了两句，哼错了，自己先笑了。',
    line: '别告诉别人我跑调。',
    choices: ['我替你保密。', '再哼一遍。'],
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
