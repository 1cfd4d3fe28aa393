import { chanceOf, takeTurn } from '../world/chance'
import { sentencesOf } from './sentences'

/** What a narrator sees between the lines of the others. They fit wherever a story plays. */
export const SCENES = [
  '一时没有人说话，连时间也像是停了一停。',
  '远处传来一点动静，很快又安静下去。',
  '光慢慢移过来，照亮了你们之间的那一小块地方。',
  '谁也没有先开口，可谁也没有走开。',
  '有什么东西轻轻响了一声，大家都装作没有听见。',
  '有人往前走了半步，这一刻忽然变得要紧起来。',
  '影子换了一个方向，时间比想象中走得快。',
  '空气里有一点潮湿的味道，像有人刚从外面回来。',
  '有人想说什么，张了张口，又把话咽了回去。',
  '很远的地方亮了一下，看不清是什么。',
  '你听见自己的呼吸，比刚才慢了一些。',
  '不知是谁轻轻笑了一声，气氛松了下来。',
  '有一阵风经过，带走了半句没说完的话。',
  '你们站得比刚才近了一点，谁也没有提起。',
  '四周的声音一层一层退远，只剩下眼前的人。',
  '有人低头理了理袖口，像在给自己争取一点时间。',
]

/** Places and things of stories; things with the word that counts them. */
const PLACES =
  /天文台|雪山|渡口|别墅|灯塔|车站|站台|码头|港口|海边|沙滩|海岛|孤岛|小岛|公寓|厨房|客厅|阳台|天台|楼道|走廊|地下室|教室|校园|操场|图书馆|书店|医院|诊所|酒馆|酒吧|客栈|旅馆|饭馆|面馆|小馆|茶馆|咖啡馆|面包店|便利店|花店|当铺|药铺|戏园|戏院|剧院|报馆|博物馆|王宫|皇宫|城堡|庭院|院子|花园|巷子|老街|长街|村子|小镇|山谷|山顶|森林|雪原|沙漠|草原|河边|湖边|桥上|船舱|甲板|车厢|飞船|空间站|办公室|工作室|琴行|电台|仓库|工厂/g
const THINGS =
  '封信 把钥匙 只猫 条狗 盏灯 把伞 张照片 座钟 扇门 本书 本日记 张地图 张车票 台冰箱 锅汤 块布丁 张便利贴 台收音机 把琴 幅画 面镜子 枚戒指 只箱子 个包裹 束花 杯茶 壶酒 把剑 张字条 部电话 块怀表 个面包 个瓶子'.split(
    ' ',
  )

const AT_PLACE = [
  '{it}比刚才更安静了。',
  '风从{it}那头吹过来，又停了。',
  '光落在{it}的一角，慢慢移开。',
  '{it}的另一头传来一声响动。',
  '有脚步声经过{it}，没有停。',
  '你这才看清，{it}原来是这个样子。',
  '很久以后你还会记得，这一刻的{it}是什么颜色。',
  '{it}有一种说不出的熟悉，像是以前来过。',
  '天色暗了一层，{it}的轮廓也跟着软了下来。',
  '有一小会儿，{it}好像只属于你们几个。',
  '{it}的气味混在风里，一阵浓，一阵淡。',
  '谁也不急着离开{it}。',
]
const AT_THING = [
  '你又看了一眼那{it}。',
  '那{it}还在原来的地方。',
  '有人朝那{it}看了一眼，什么也没说。',
  '那{it}安安静静的，像也在听。',
  '光正好照在那{it}上。',
  '你忽然觉得，那{it}比刚才离你近了一点。',
]
/** What the author has told before the first scene comes back to mind, and doesn't happen again. */
const MEMORIES = [
  '你想起这一切是怎么开始的：“{it}”',
  '有一句话，你从刚才起就没有忘：“{it}”',
  '你在心里把最初的事又过了一遍：“{it}”',
]

/** Each line once, so that the same isn't told of one place after the other. */
const fillIn = (lines: readonly string[], names: readonly string[]) =>
  names.length > 0 ? lines.map((line, place) => line.replace('{it}', takeTurn(names, place))) : []

/** The place and the things of a story, in the words of its author. */
function drawFrom(texts: readonly string[]): string[] {
  const text = texts.join('\n')
  const places = [...new Set(text.match(PLACES) ?? [])]
  const things = THINGS.filter((thing) => text.includes(thing.slice(1)))
  const memories = texts.flatMap(sentencesOf).filter((sentence) => sentence.length <= 40)
  return [
    ...fillIn(AT_PLACE, places),
    ...fillIn(AT_THING, things),
    ...MEMORIES.slice(0, memories.length).map((line, place) => line.replace('{it}', memories[place]?.trim() ?? '')),
  ]
}

/** What goes through somebody's head: for whoever may look into it. */
const THOUGHTS = [
  '刚才那句话，我其实想了三遍才说出口。',
  '别盯着看，会被发现的。……好吧，再看一眼。',
  '要是现在把话题岔开，会不会显得太刻意？',
  '原来安静也可以是两个人的。',
  '再问一句吧。不，等一等，让对方先说。',
  '这一刻要是能折起来放进口袋就好了。',
]

/** One that hasn't been said yet; when all have been, the one that was said longest ago. */
export function chooseFresh(texts: readonly string[], seed: string, said: readonly string[]): string {
  const lastTime = (text: string) => said.findLastIndex((line) => line.includes(text))
  const oldest = Math.min(...texts.map(lastTime))
  return chanceOf(`${seed} tells`).pick(texts.filter((text) => lastTime(text) === oldest))
}

function chooseTwo(texts: readonly string[], others: readonly string[], seed: string, said: readonly string[]): string {
  const first = chooseFresh(texts, seed, said)
  return `${first}${chooseFresh(others, `${seed} more`, [...said, first])}`
}

/** `texts`: what the author of the story has told of it. */
export function narrate(seed: string, said: readonly string[] = [], texts: readonly string[] = []): string {
  // little may be told of a story: none of it comes twice
  const drawn = drawFrom(texts).filter((text) => !said.some((line) => line.includes(text)))
  return chooseTwo(SCENES, drawn.length > 0 ? drawn : SCENES, seed, said)
}
export const think = (seed: string) => chooseTwo(THOUGHTS, THOUGHTS, seed, [])
