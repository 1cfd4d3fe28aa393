/*
 * Checks how the things a person has told are found again when they ask about them. `recall` gets
 * the question and the list of statements, and returns an occasion with the words to say, already
 * turned to the agent's side, or undefined if the question isn't about something told. Two shared
 * lists serve the larger tables, so a new entry can change the answer to several questions at
 * once. `statementsIn` and `isChild` read the same kind of list.
 */
import { expect, test } from 'vitest'
import { swapSides } from './sentences'
import { isChild, recall, statementsIn } from './told'

/**
 * Oldest first: "我刚才说了什么？" must find the last entry, and the question about the first chat the
 * first one, so additions belong in between. The exam was announced a day ago for "明天", hence it
 * is due today, while tomorrow is for climbing.
 */
const TOLD = [
  { daysAgo: 1, text: '我明天有考试。' },
  { daysAgo: 0, text: '我要值班，就这周五' },
  { daysAgo: 0, text: '我养了只猫，叫年糕，今天它打碎了杯子' },
  { daysAgo: 0, text: '我最喜欢吃火锅！你呢？' },
  { daysAgo: 0, text: '我今天中午吃了面' },
  { daysAgo: 0, text: '我是护士，在医院上夜班' },
  { daysAgo: 0, text: '我住在杭州' },
  { daysAgo: 0, text: '我生日是五月三号' },
  { daysAgo: 0, text: '其实我很怕打雷' },
  { daysAgo: 0, text: '我有一个妹妹。她叫小雨。' },
  { daysAgo: 0, text: '我养了一盆花' },
  { daysAgo: 0, text: '我有一只狗叫豆豆，今年三岁' },
  { daysAgo: 0, text: '我讨厌下雨天' },
  { daysAgo: 0, text: '我想存钱买个相机' },
  { daysAgo: 0, text: '小时候学过钢琴，只会《致爱丽丝》' },
  { daysAgo: 0, text: '我在准备考研' },
  { daysAgo: 0, text: '我对花生过敏，不能吃。' },
  { daysAgo: 0, text: '我不吃香菜' },
  { daysAgo: 0, text: '那我讲一个：小时候我养过一只兔子叫汤圆' },
  { daysAgo: 0, text: '我明天要去爬山' },
  { daysAgo: 0, text: '后天体检' },
]

/**
 * Some entries compete with each other: the daughter is three but the user 27, and "请了" goes with
 * days off as well as with shop assistants.
 */
const MORE = [
  '我女儿三岁，叫果果，最怕打针',
  '我今年27',
  '我有点恐高',
  '我最喜欢百合',
  '我请了五天假',
  '机票要一千二一张',
  '我对海鲜过敏',
  '我最好的朋友叫阿离，她下个月结婚',
  '那就去大理吧',
  '五月一号出发怎么样？',
  '我明天下午三点要去看牙',
  '你叫我起来看日出',
  '店在学校对面，叫半糖',
  '我请了两个店员，一个叫小鱼一个叫阿强',
  '我妈最爱吃我做的鱼',
  '我心脏不太好',
].map((text) => ({ text, daysAgo: 0 }))

test.each([
  ['我们第一次约会', '我们第一次约会'],
  ['我们公司要搬家', '你们公司要搬家'],
  ['你说过我笨', '我说过你笨'],
])('"%s" is "%s" for the other one', (text, other) => {
  // In "我们公司" the pair "我们" is refused, so just "我" is swapped and "们" stays, which gives "你们公司".
  // Replacing in one pass keeps a swapped sign from being swapped back.
  expect(swapSides(text)).toBe(other)
})

test('what was wished of the agent is nothing that the person told', () => {
  const told = [{ daysAgo: 0, text: '你推荐我看一本书吧，睡前看的' }]
  expect(recall('书里讲了什么', told)).toBeUndefined()
})

test('a drink needs no "喝"', () => {
  const told = [{ daysAgo: 0, text: '我怕打雷，喜欢热可可。' }]
  expect(recall('我喜欢喝什么？', told)).toEqual({ occasion: 'recalls', word: '喜欢热可可' })
})

test('what somebody hates to eat they do not eat', () => {
  const told = [{ daysAgo: 0, text: '我喜欢吃草莓蛋糕，最讨厌香菜' }]
  expect(recall('你知道我不吃什么吗', told)).toEqual({ occasion: 'recalls', word: '最讨厌香菜' })
})

test('a name for the agent does not go on with what was said before', () => {
  const told = ['我养了一只橘猫', '叫你小砚台'].map((text) => ({ text, daysAgo: 0 }))
  // Read as a continuation, "叫你小砚台" would give the cat a name, as "叫年糕" does in `TOLD`.
  expect(statementsIn(told).map(({ text }) => text)).toEqual(['我养了一只橘猫'])
})

test('a trade is told in many ways', () => {
  const told = [{ daysAgo: 0, text: '你好，我叫大鹏，开货车的' }]
  expect(recall('我是干什么的？', told)).toEqual({ occasion: 'recalls', word: '开货车的' })
})

test.each([
  ['周五是什么日子你还记得吗？', 'recalls', '你要值班，就这周五'],
  ['我的猫叫什么名字？', 'recalls', '你养了只猫，叫年糕'],
  ['你还记得我的猫吗', 'recalls', '你养了只猫'],
  ['我喜欢吃什么，你记得吗？', 'recalls', '你最喜欢吃火锅'],
  ['你知道我是做什么工作的吗？', 'recalls', '你是护士'],
  ['我不能吃什么？', 'recalls', '你对花生过敏，不能吃'],
  ['我对什么过敏？', 'recalls', '你对花生过敏，不能吃'],
  ['我住在哪里？', 'recalls', '你住在杭州'],
  ['我生日是哪天？', 'recalls', '你生日是五月三号'],
  ['还记得我怕什么吗', 'recalls', '你很怕打雷'],
  ['我妹妹叫什么？', 'recalls', '你有一个妹妹，她叫小雨'],
  ['我明天要做什么？', 'recalls', '你明天要去爬山'],
  // what was tomorrow yesterday
  ['我今天有什么安排来着？', 'recalls', '你今天有考试'],
  ['我昨天说今天有什么安排来着？', 'recalls', '你今天有考试'],
  ['我的花叫什么名字？', 'partly', '你养了一盆花'],
  ['我喜欢下雨天还是晴天？', 'partly', '你讨厌下雨天'],
  ['我养了猫还是狗？', 'recalls', '你养了只猫'],
  ['豆豆几岁了？', 'recalls', '你有一只狗叫豆豆，今年三岁'],
  ['你还记得豆豆吗？', 'recalls', '你有一只狗叫豆豆'],
  ['我不喜欢什么天气？', 'recalls', '你讨厌下雨天'],
  ['我上次跟你说我在准备考研，你记得吗', 'recalls', '你在准备考研'],
  ['记得我们刚才说的兔子叫什么吗？', 'recalls', '小时候你养过一只兔子叫汤圆'],
  ['我在准备什么考试？', 'partly', '你在准备考研'],
  ['我的车叫什么名字？', 'untold', '你的车叫什么名字？'],
  ['你还记得我的车吗', 'untold', '跟我说说你的车吧。'],
  ['你还记得我吗？', 'ownName', undefined],
  ['我回来了，你还记得我吗？', 'ownName', undefined],
  ['我想买什么来着', 'recalls', '你想存钱买个相机'],
  ['我会弹什么曲子？', 'recalls', '小时候学过钢琴，只会《致爱丽丝》'],
  ['我后天有什么安排？', 'recalls', '你后天体检'],
  ['我刚才说了什么？', 'quotes', '我后天体检'],
  ['你记得我们第一次聊天说了什么吗？', 'quotes', '我明天有考试'],
])('"%s" %s: %s', (question, occasion, word) => {
  // "partly" comes with a related statement that leaves the question open: the flower is known,
  // its name isn't. "untold" hands back the question or an invitation to tell more, and "ownName"
  // has no word at all.
  expect(recall(question, TOLD)).toEqual(word ? { occasion, word } : { occasion })
})

test.each([
  ['我几岁？', 'recalls', '你今年27'],
  // its daughter is
  ['我怕什么？', 'untold', '你怕什么？'],
  ['果果几岁？', 'recalls', '你女儿三岁，叫果果'],
  ['我恐不恐高？', 'recalls', '你有点恐高'],
  ['我有弟弟吗？', 'untold', '你有弟弟吗？'],
  ['我喜欢什么花？', 'partly', '你最喜欢百合'],
  ['我请了几天假？', 'recalls', '你请了五天假'],
  ['机票多少钱？', 'recalls', '机票要一千二一张'],
  ['我的店叫什么？', 'recalls', '店在学校对面，叫半糖'],
  ['小鱼是谁？', 'recalls', '你请了两个店员，一个叫小鱼一个叫阿强'],
  ['我能去爬山吗？', 'recalls', '你心脏不太好'],
  ['我能吃虾吗？', 'recalls', '你对海鲜过敏'],
  ['谁要结婚了？', 'recalls', '你最好的朋友叫阿离，她下个月结婚'],
  ['我们去哪里？', 'recalls', '去大理'],
  ['我们几号出发？', 'recalls', '五月一号出发'],
  ['明天下午我有空吗？', 'recalls', '你明天下午三点要去看牙'],
  ['你都知道我些什么？', 'recalls', expect.stringContaining('你最好的朋友叫阿离')],
])('of more than that, "%s" %s: %s', (question, occasion, word) => {
  // `toEqual` accepts the `stringContaining` matcher of the last row, where the answer may list
  // more than this one friend.
  expect(recall(question, MORE)).toEqual({ occasion, word })
})

test.each([
  '我会成功吗？',
  '我哪天来好？',
  '我该怎么办？',
  '你喜欢我什么？',
  '我可以进来吗？',
  '我是不是很烦？',
  '我没什么事',
  '我什么都不想做',
  '我们是什么关系？',
  '还记得我送你的花吗？',
  '你今天吃了什么？',
  '明天会下雨吗？',
  '明天几号？',
  '外面是什么声音？',
])('"%s" asks for nothing that was told', (question) => {
  // Undefined differs from "untold", which still carries something to say. "你今天吃了什么？" asks about
  // the agent, so the user's noodles must not come up.
  expect(recall(question, TOLD)).toBeUndefined()
})

test.each([
  ['我才十五岁', true],
  ['我今年15岁了，你呢', true],
  ['我是初中生', true],
  ['我在上高二', true],
  ['我26岁', false],
  ['我十八岁', false],
  ['我七岁学琴', false],
  ['我是高中老师', false],
  ['我在小学上班', false],
  ['我上高中的时候很瘦', false],
  ['我是大学生', false],
])('"%s" is said by a child: %s', (text, expected) => {
  expect(isChild([{ text, daysAgo: 0 }])).toBe(expected)
})
