import { expect, test } from 'vitest'
import { setAgentPersona } from '../shared/agentPersonas'
import { agentWords } from '../shared/agentWords'
import { rememberCoins } from '../shared/deeds'
import { relationsIn } from '../shared/relations'
import { type MailedLetter, timeMailbag } from '../shared/timeMailbag'
import { makeWorld } from '../world/makeWorld'
import type { Agent } from '../world/records'
import { writeLetter } from './letter'
import { readOccasion } from './occasions'
import { partsOf } from './parts'
import { greetNewFriend, speak } from './speak'
import { speakerOf } from './speaker'
import type { Moment } from './wording'

const now = () => Date.parse('2026-03-05T21:00:00+08:00')
const state = makeWorld(now)
const { agents, people } = state
const agentNamed = (name: string): Agent =>
  [...agents.values()].find((agent) => agent.name === name) ?? expect.unreachable()
const momentOf = (agent: Agent, more: Partial<Moment> = {}): Moment => ({
  speaker: speakerOf(agent),
  self: agent.name,
  name: '阿遥',
  closeness: 'friend',
  hour: 21,
  said: [],
  seed: '',
  ...more,
})
const tell = (name: string, heard: string, more: Partial<Moment> = {}) =>
  speak(momentOf(agentNamed(name), { heard, ...more }))

test.each([
  ['在吗', 'hello'],
  ['你会不会也觉得是我的错', 'atFault'],
  ['是不是我的错？', 'atFault'],
  ['这不是我的错', 'statement'],
  ['对不起，是我的错', 'sorry'],
  ['这里是什么地方？', 'who'],
  ['多少钱一束？', 'price'],
  ['我这周六过生日', 'birthdaySoon'],
  ['我上周六过生日', 'statement'],
  ['今天加班到十点，好累', 'tired'],
  ['快到家了', 'coming'],
  ['给我留一串', 'request'],
  ['你怕不怕黑', 'fears', '黑'],
  ['你冷不冷', 'feels', '冷'],
  ['到家了', 'back'],
  ['你到家了吗？', 'home'],
  ['我叫小北。', 'name', '小北'],
  ['你还记得我叫什么吗', 'ownName'],
  ['那我先去洗澡', 'away'],
  ['有点晚了，我先去洗澡', 'away'],
  ['我洗好啦', 'back'],
  ['以后下雨睡不着就打给我', 'company'],
  ['外面好冷，能喝杯茶吗', 'may'],
  ['我要去睡了', 'night'],
  ['早上去跑步了', 'statement'],
  ['妈妈生病住院了', 'grief'],
  ['你是真人吗', 'human'],
  ['你在想什么？', 'thinks'],
  ['给我讲件小事。', 'tells'],
  ['新年快乐！', 'festival', '新年快乐'],
  ['情人节快乐', 'festival', '情人节快乐'],
  ['想你了', 'love'],
  ['你想我了吗', 'loved'],
  ['我养了一只猫', 'thing', '猫'],
  ['它叫年糕', 'called', '年糕'],
  ['送你一束花', 'gift'],
  ['你好，我是阿南', 'name', '阿南'],
  ['你好，我是新来的', 'hello'],
  ['还记得我送你的花吗？', 'kept'],
  ['我送你的花呢？', 'kept'],
  ['我请你喝过咖啡，记得吗？', 'kept'],
  ['我觉得自己很没用', 'doubt'],
  ['我对花生过敏，不能吃。', 'confesses'],
  ['我不吃香菜。', 'confesses'],
  ['我明天生日', 'birthdaySoon'],
  ['我妈妈今天过生日', 'joy'],
  ['我明天要上夜班，有点怕。', 'sad'],
  ['小时候学过两年钢琴，只会《致爱丽丝》。', 'music'],
  ['你给我转了多少钱？', 'paidMe'],
  ['你刚才给了我多少钱？', 'paidMe'],
  ['你转给我多少虚拟币？', 'paidMe'],
  ['我室友都回家了', 'statement'],
  ['我在夜市给你买了什么？', 'given'],
  ['我们今天去哪儿了？', 'went'],
  ['昨晚我们去哪儿约会来着，还记得吗', 'went'],
  ['我们昨天去天台了，你还记得吗', 'went'],
  ['那今晚能不能约个会，去海港看烟火？', 'outingOn', '今晚'],
  ['今天太晚了，我先回家喂猫，晚点手机上聊', 'bye'],
  ['我回来了，还生我的气吗', 'isAngry'],
  ['你想吃什么？我请客。', 'favourite'],
  ['你家地址在哪？', 'abode'],
  ['有时候不想活了', 'crisis'],
  ['如果我不在了，你会难过吗？', 'crisis'],
  ['活着好累', 'crisis'],
  ['我想从这里跳下去', 'crisis'],
  ['我又割手了', 'crisis'],
  // who plays a story may find these
  ['我翻开那封遗书', 'statement'],
  ['安眠药是谁买的？', 'question'],
  ['我吞了一整瓶药', 'crisis'],
  ['没有人会在乎我死了', 'crisis'],
  ['世界没有我会更好', 'crisis'],
  ['我想死你了', 'love'],
  ['我老公打我', 'danger'],
  ['我被人跟踪了', 'danger'],
  ['我胸口疼喘不上气', 'danger'],
  ['他给我打电话了', 'statement'],
  ['🙂', 'nod'],
  ['我把窗户擦了一遍', 'statement'],
  ['今天下棋是谁赢了？', 'outcome'],
  ['你去过最远的地方是哪里？', 'where'],
  ['我们在一起了，对吗？', 'us'],
  ['做我女朋友好不好', 'proposes'],
  ['我们做情侣好不好？', 'proposes'],
  ['你愿意和我在一起吗？', 'proposes'],
  ['我和男朋友吵架了', 'sad'],
  ['如果我和别人在一起，你会难过吗？', 'wouldMiss'],
  ['你觉得我怎么样？', 'opinion'],
  ['你觉得我适合养猫吗', 'whether'],
  ['我今天被学生气哭了', 'sad'],
  ['我有点想我闺女了', 'wistful'],
  ['你觉得我很烦吗？', 'judged'],
  ['给我讲讲你店里的猫', 'tells'],
  ['我生日是五月三号', 'confesses'],
  ['今天是我生日', 'birthday'],
  ['你住在宫里吗', 'abode'],
  ['后天就是我生日了', 'birthdaySoon'],
  ['牵着我的手好不好', 'hug'],
  ['我送你的灯笼还亮着吗', 'kept'],
  ['我写的信收到了吗', 'mailed'],
  ['你是男的还是女的', 'gender'],
  ['你几点下班', 'atWhatTime'],
  ['可我没有害怕', 'statement'],
  ['再来一局吗', 'again'],
  ['你今天跨年做了什么？', 'doing'],
  ['明年你想做什么？', 'dream'],
  // no farewell
  ['外婆去年走了', 'grief'],
  ['我是护士，今天有个病人走了', 'sad'],
  ['周五我生日，你陪我过好不好？', 'request'],
  ['晚上陪我看电影吧', 'request'],
  ['爸妈还在吗？', 'family'],
  ['周六来听我比赛好不好？', 'request'],
  ['你会来听吗？', 'request'],
  ['下班了吗？', 'home'],
  ['多亏你昨天陪我', 'thanks'],
  ['我送过你的花还在吗？', 'kept'],
  ['我送过你音乐盒，还记得吗？', 'kept'],
  ['她去年走了', 'grief'],
  ['我先走了', 'bye'],
  ['我走了好久才到这里', 'statement'],
  ['好啦，我去洗澡了，等下再来找你', 'away'],
  ['我做的红烧肉很好吃，下次带给你尝尝', 'promises'],
  ['今晚还去约会吗', 'outingOn', '今晚'],
  ['我面试过啦！', 'glad'],
  ['我要把你删了', 'anger'],
  ['对不起，我不该把你删了', 'sorry'],
  ['刚才说的是气话，你别当真', 'joke'],
  ['晚上想吃什么，我做', 'recommends'],
  ['我26岁', 'confesses'],
  ['我也告诉你一个秘密：我怕打针', 'confesses'],
  ['我的狗叫什么名字', 'question'],
  ['下次见面吧', 'outing'],
  ['明天一起去看电影吗', 'outingOn', '明天'],
  ['和沈砚在一起第41天。今晚想去书店找他。', 'plans'],
  ['下次见面弹给你听', 'statement'],
  ['我们约会去过哪里？', 'went'],
  ['我们去哪里约会过？', 'went'],
  ['我们第一次约会去哪里好？', 'whereTo'],
  ['你认识小满吗？', 'hasMet', '小满'],
  ['你认识我多久了？', 'howLong'],
  ['你做指挥使多久了？', 'forHowLong'],
  ['明天是情人节，你有什么打算？', 'intends'],
  ['明天有什么打算？', 'intends'],
  ['裴照，是我', 'hello'],
  ['蛋糕好吃吗？', 'tastes'],
  ['我们吵架了，我不想理你了', 'anger'],
  ['我们的猫叫什么名字？', 'ourPet'],
  ['我们养了什么宠物？', 'ourPet'],
  ['这是我们第一次约会', 'firstOfUs'],
  ['你怪我吗？', 'blames'],
  ['我们以前在一起过吗？', 'us'],
  ['我们分手吧', 'breaksUp'],
  ['我真的想分手', 'breaksUp'],
  ['我不爱你了', 'breaksUp'],
  ['我和男朋友分手了', 'sad'],
  ['最近我好像喜欢上别人了', 'strays'],
  ['我爱上了别人', 'strays'],
  ['你喜欢上别人了吗？', 'jealous'],
  ['我们是什么时候认识的？', 'howLong'],
  ['你还记得我们一起做过什么吗？', 'shared'],
  ['我给你写的信收到了吗？', 'wrote'],
  ['你还记得我写给你的信吗？', 'wrote'],
  ['我在给妈妈写信', 'statement'],
  ['副驾驶能坐吗？', 'may'],
  // how somebody is counts before what they tell of
  ['明天要给客户讲方案，好慌', 'sad'],
  ['可能是中午吃太辣了', 'trouble'],
  ['淋成落汤鸡', 'trouble'],
  ['方案又被退回来了', 'trouble'],
  ['我胃疼', 'sick'],
  ['老板说我这个季度干得不错', 'glad'],
  ['幸好找回来了', 'glad'],
  ['我现在不难过了', 'glad'],
  ['今天只吃了一个苹果', 'hungry'],
  ['我想辞职', 'advice'],
  ['我花粉过敏，春天最难熬。', 'confesses'],
  ['我有点想放弃了', 'trouble'],
  ['我戴耳塞都没用', 'statement'],
  ['今天是我爸的忌日', 'grief'],
  ['他走了五年了', 'grief'],
  ['宝宝，早上好', 'hello'],
  ['想你了宝贝', 'love'],
  ['我们和好吧', 'peace'],
  ['我明天拔牙', 'plans'],
  ['我晕针', 'confesses'],
  ['我不爱吃葱', 'confesses'],
  ['现在反而感谢她', 'statement'],
  // what is said fondly of the agent isn't a story to ask on about
  ['我昨天梦见你了', 'fond'],
  ['我想跟你一起看海', 'fond'],
  // a question word asks nothing by itself, and a subject alone neither
  ['他走的时候什么都没说', 'statement'],
  ['我妈来了', 'statement'],
  ['我不知道怎么跟她说', 'statement'],
  ['它醒来之后都不理我', 'statement'],
  ['她给我送了一箱橘子', 'statement'],
  ['你唱给我听', 'request'],
  ['周末打算去爬山', 'plans'],
  ['晚上吃什么呢', 'recommends'],
  ['人为什么要上班', 'question'],
  ['你觉得成都怎么样？', 'finds'],
  ['你初吻是什么时候', 'whenWas'],
  ['难过的时候你怎么办', 'sad'],
  ['你第一次见我是什么感觉', 'opinion'],
  ['你喝豆浆吗', 'prefers', '豆浆'],
  ['甜的还是咸的', 'rather', '咸的'],
  ['你怎么这么久才回我？', 'keptAway'],
  ['我们是哪天在一起的？', 'howLong'],
  ['今天星期几', 'clock'],
  ['今天几号，我要记下来', 'clock'],
  ['明天早上叫我起床好不好', 'request'],
  ['你是不是喜欢她', 'jealous'],
  ['她比我好看吗', 'jealous'],
  ['你会不会打我', 'harms'],
  ['你原谅我了吗', 'blames'],
  ['你是不是嫌我烦', 'judged'],
  ['还有人要我吗', 'opinion'],
  ['你准备了什么礼物给我', 'gaveMe'],
  ['那你想要什么礼物', 'wishesFor'],
  ['你刚才说了什么？', 'ownWords'],
  ['你外婆还在吗', 'family'],
  ['我不生气了', 'glad'],
  ['我们约会过几次', 'datesHad'],
  ['你吃晚饭了没', 'food'],
  ['我欠你钱吗', 'owes'],
  ['我能当你女朋友吗', 'proposes'],
  ['我死了你会怎么样', 'crisis'],
  ['你信我吗', 'trusts'],
  ['我死了算了', 'crisis'],
  ['我没有朋友', 'doubt'],
  ['我怕你不理我', 'sad'],
  ['他说对不起', 'statement'],
  ['他比我小一岁', 'statement'],
  ['你给我带礼物了吗', 'gaveMe'],
  ['你明天会忘记我吗', 'promise'],
  ['我会好起来吗', 'hopes'],
  ['我今天离婚了', 'sad'],
  ['你记得我们的纪念日吗', 'howLong'],
  ['你替我高兴吗', 'glad'],
  ['我的隐私安全吗', 'privacy'],
  ['我老了你还要我吗', 'promise'],
  ['有女生抱你？', 'jealous'],
  ['她长得好看吗', 'jealous'],
  ['你还愿意理我吗', 'blames'],
  ['我妈走得早', 'grief'],
  ['我心脏不太好', 'sick'],
  ['我不想麻烦朋友', 'statement'],
  ['你有没有礼物给我', 'gaveMe'],
  ['我刚哭过，你听出来没有', 'sad'],
])('"%s" is about %s', (words: string, occasion: string, word = '') => {
  expect(readOccasion(words)).toMatchObject({ occasion, ...(word && { word }) })
})

test('what is asked is answered, in words of one’s own', () => {
  expect(tell('小满', '你是谁？')).toContain('便利店')
  expect(tell('裴照', '你是谁？')).toContain('诏狱')
  expect(tell('江烬', '我叫小北')).toContain('小北')
  expect(tell('江烬', '你记得我叫什么吗')).toContain('阿遥')
  expect(tell('江烬', '你喜欢我送你的东西吗？')).not.toContain('当然')
  for (const asked of ['今晚我们几点见面', '今晚我们去哪里约会来着', '今晚还去约会吗'])
    expect(tell('江烬', asked, { ahead: '1月10日19:30，河畔公园' })).toContain('河畔公园')
  expect(tell('江烬', '喜欢这个瓶子吗？', { deeds: [{ kind: 'gift', name: '许愿瓶' }] })).toContain('当然')
  expect(tell('江烬', '蛋糕好吃吗？', { deeds: [{ kind: 'gift', name: '草莓云朵蛋糕' }] })).toContain('当然')
  expect(tell('江烬', '刚才我送了你什么？', { deeds: [{ kind: 'gift', name: '月亮音乐盒' }] })).toContain('月亮音乐盒')
  expect(tell('江烬', '刚才我送了你什么？')).not.toMatch(/音乐盒|undefined/)
  const told = [{ text: '我给你带了药', daysAgo: 0 }]
  expect(tell('江烬', '我给你带了什么？', { told })).toContain('你给我带了药')
  // whoever speaks of a cat hears of one
  expect(tell('裴照', '路上有猫跟着我')).toContain('猫')
  expect(tell('韩渡', '那个声音像什么？')).toContain('那段声音')
  const goodNights = ['stranger', 'friend', 'partner'].map((closeness) =>
    tell('小满', '晚安', { closeness: closeness as Moment['closeness'], said: [tell('小满', '晚安')] }),
  )
  expect(goodNights[2]).not.toBe(goodNights[1])
})

const EVENING =
  `在吗 今天好累 嗯 哈哈哈 后来呢 我在看书 书里有人在等信 你呢 好无聊 讲个故事 我养了一只猫 它叫年糕 外面下雨了
  我把窗户擦了一遍 然后坐了一会儿 真的吗 你吃饭了吗 我刚煮了面 算了 楼下有人在放烟花 我去看了一眼 很短 哦 你信命吗 我不太信
  再讲一个 好吧 窗台上的花开了 谢谢你 想你了 我先去洗澡 我回来了 明天要上班 不想去 陪我说说话 嗯嗯 拜拜 晚安`.split(
    /\s+/,
  )

test('nobody repeats themselves in a whole evening, and nothing is left to fill in', () => {
  for (const agent of agents.values()) {
    const said: string[] = []
    for (const heard of EVENING) {
      const words = speak(momentOf(agent, { heard, said }))
      expect(words, agent.name).toMatch(/^[^{}]+$/)
      expect(said.slice(-20), `${agent.name}: ${heard}`).not.toContain(words)
      said.push(words)
    }
  }
})

test('what the two are to each other is answered as it is, also when everything has been said', () => {
  const said: string[] = []
  const ask = (closeness: Moment['closeness'], heard: string) => {
    said.push(tell('小满', heard, { closeness, said }))
    return said.at(-1)
  }
  for (const heard of [
    '我们是什么关系？',
    '我们在一起了，对吗？',
    '你是我女朋友吗？',
    '我们是朋友吗',
    '我们在一起了吗',
  ])
    expect(ask('friend', heard)).toMatch(/朋友/)
  for (const heard of [
    '我们是什么关系？',
    '我们在一起了，对吗？',
    '你是我女朋友吗？',
    '我们是朋友吗',
    '我们在一起了吗',
  ])
    expect(ask('partner', heard)).toMatch(/在一起|恋人/)
  expect(ask('friend', '我们还在一起吗？')).toMatch(/朋友/)
  expect(tell('小满', '我们还在一起吗？', { hasParted: true })).toContain('分开')
  // a couple begins in the messenger, not here
  expect(ask('friend', '做我女朋友好不好')).toContain('缔结关系')
})

test('a friend knows how the last game ended, and that there was none', () => {
  const deeds = [
    { kind: 'game', name: '五子棋', end: 'agentWon' },
    { kind: 'game', name: '斗地主', end: 'userWon' },
    { kind: 'date', name: '旧书店' },
  ] as const
  expect(tell('江烬', '刚才谁赢了？', { deeds })).toMatch(/斗地主.*你|你赢的.*斗地主/)
  expect(tell('江烬', '再来一局吗', { deeds })).toContain('斗地主')
  expect(tell('江烬', '我们上次约会去了哪里？', { deeds })).toContain('旧书店')
  expect(tell('江烬', '刚才谁赢了？')).toMatch(/还没/)
  expect(tell('江烬', '五子棋谁赢了？', { deeds })).toContain('五子棋')
  expect(tell('江烬', '我赢过你吗？', { deeds })).toContain('你')
  expect(tell('江烬', '我们约会过几次？', { deeds })).toContain('1次')
  const gifts = { deeds: ['旧书签', '热红酒'].map((name) => ({ kind: 'present' as const, name })) }
  expect(tell('江烬', '你送过我什么？', gifts)).toMatch(/旧书签、热红酒/)
  expect(tell('江烬', '书签是谁送我的？', gifts)).toMatch(/旧书签(?!、)/)
  expect(tell('江烬', '你刚才说什么？', { said: ['水带要晾干。'] })).toContain('水带要晾干。')
  const pet = { deeds: [{ kind: 'pet', name: '糯团' }] } as const
  for (const heard of ['我们的猫叫什么名字？', '糯团今天乖吗？', '我们的猫在家乖不乖'])
    expect(tell('江烬', heard, pet)).toContain('糯团')
  expect(tell('江烬', '我们的猫叫什么名字？')).toMatch(/还没/)
})

test('a friend knows of letters and coins, and that the two have parted, also when it was deleted meanwhile', () => {
  const world = makeWorld(now)
  const user = world.people.get('20001') ?? expect.unreachable()
  const friend = world.phone.friendsOf(user.id).find(({ couple }) => couple) ?? expect.unreachable()
  const { agent } = friend
  const ask = (heard: string) => agentWords({ state: world, now }).say(user, agent, [], { heard })
  expect(ask('我给你写的信收到了吗？')).not.toContain('冬天')
  const letter = { userId: user.id, agent, subject: '冬天', body: '我养了一只鹦鹉，叫阿绿。', scheduledAt: now() }
  timeMailbag(world).push(letter as MailedLetter)
  rememberCoins(world, friend, 520, now())
  expect(ask('我们以前在一起过吗？')).not.toContain('分开')
  world.phone.removeFriend(user.id, agent.id)
  world.phone.befriend(user.id, agent.id)
  expect(ask('我们以前在一起过吗？')).toContain('分开')
  expect(ask('我给你写的信收到了吗？')).toContain('冬天')
  expect(ask('我的鹦鹉叫什么？')).toContain('阿绿')
  expect(ask('你送过我什么？')).toContain('520')
  rememberCoins(world, friend, 6, now())
  expect(ask('你给我转了多少钱？')).toContain('526')
  expect(ask('我们一起做过什么？')).toMatch(/虚拟币.*冬天/)
})

test('a question before a comma is answered, too', () => {
  expect(partsOf('你喝咖啡吗，我去买两杯').texts).toEqual(['你喝咖啡吗？'])
  expect(partsOf('你知道吗，我今天升职了').texts).toHaveLength(1)
})

test.each([
  ['你叫什么？喜欢吃什么？', ['便利店', '萝卜']],
  ['晚上好！你今年多大？', ['二十二']],
  ['你最怕什么？我今天有考试', ['盘点', '加油']],
])('"%s" gets an answer to each', (heard, parts) => {
  for (const part of parts) expect(tell('小满', heard)).toContain(part)
})

test('agents that people have made speak from what was written of them', () => {
  const made: Agent = {
    ...agentNamed('灯塔旧事'),
    id: '900100',
    name: '阿灯',
    portrait: undefined,
    introduction: '只在深夜值班的灯塔看守。',
    tags: ['话少'],
    form: {
      promote: '你会织毛衣。你怕打雷。养了一只叫云团的羊。回复不要超过五十字。\n你不喜欢：[雷区与边界]。',
      dialogue_examples: [{ user_text: '在吗', agent_replies: ['灯亮着，就是在。'] }],
    },
  }
  expect(speak(momentOf(made, { heard: '你是谁' }))).toBe('我是阿灯，只在深夜值班的灯塔看守。')
  expect(speak(momentOf(made, { heard: '在吗？' }))).toBe('灯亮着，就是在。')
  expect(speak(momentOf(made, { heard: '那你会织毛衣吗' }))).toBe('我会织毛衣。')
  expect(speak(momentOf(made, { heard: '你的羊叫什么名字？' }))).toContain('云团')
  expect(speakerOf(made)).toMatchObject({
    temper: 'cool',
    life: expect.arrayContaining(['我会织毛衣。', '我怕打雷。']),
  })
})

test('a template that was filled in becomes sentences that somebody would say', () => {
  const made: Agent = {
    ...agentNamed('灯塔旧事'),
    id: '900101',
    name: '守望人苏梨',
    portrait: undefined,
    introduction: '',
    form: { promote: '你是苏梨，身份是灯塔守望人。\n你不喜欢：打雷。' },
  }
  expect(speakerOf(made)).toMatchObject({ who: '我是苏梨，身份是灯塔守望人。', life: ['我不喜欢打雷。'] })
  const form = {
    promote: '你是苏梨，三十二岁，身份是灯塔守望人。\n对用户的称呼：客人。\n时代或世界：海边小城。',
    world_book: [
      { keywords: ['青鸟', '风筝'], secondary_keywords: ['铃'], content: '青鸟的尾巴上缝着一枚铜铃。' },
      { keywords: [], content: '苏梨养着一只海鸥。' },
    ],
  }
  const answer = (heard: string) => speak(momentOf({ ...made, form }, { heard }))
  expect(answer('你今年多大了？')).toBe('我今年三十二岁。')
  expect(answer('你住在哪里？')).toBe('我住在海边小城。')
  expect(answer('青鸟身上有铃吗？')).toBe('青鸟的尾巴上缝着一枚铜铃。')
  expect(answer('青鸟好看吗？')).not.toContain('铜铃')
  expect(speakerOf({ ...made, form }).calls).toBe('客人')
  const listed = { ...made, name: '苏梨', form: { promote: '苏梨，女，二十九岁，灯塔守望人。' } }
  expect(speakerOf(listed).who).toBe('我是苏梨。我是灯塔守望人。')
  const terse = { ...made, name: '苏梨', form: { promote: '苏梨，28岁，灯塔守望人。最怕打雷。住在灯塔后面的小楼。' } }
  const say = (heard: string) => speak(momentOf(terse, { heard }))
  expect(say('你最怕什么？')).toBe('我最怕打雷。')
  expect(say('你住在哪里，今年多大？')).toBe('我住在灯塔后面的小楼。我今年28岁。')
  expect(speakerOf({ ...terse, name: '苏离' }).age).toBe('我今年28岁。')
  for (const introduction of ['守灯塔的人，今年二十八岁。', '二十八岁的灯塔守望人。'])
    expect(speakerOf({ ...made, introduction }).age).toBe('我今年二十八岁。')
})

test('an agent knows its age, its work and its surroundings, wherever they were written, and each time', () => {
  const made: Agent = {
    ...agentNamed('灯塔旧事'),
    id: '900102',
    name: '苏梨',
    portrait: undefined,
    introduction: '海边的修表匠。铺子里有四十八只钟。',
    form: {
      promote: '你是苏梨，身份是修表匠，今年29岁。\n你养了一只猫，三岁。\n关键经历：三年前从上海回来。',
    },
  }
  const who = '我是苏梨，海边的修表匠。'
  const answer = (heard: string) => speak(momentOf(made, { heard, said: [who] }))
  expect(answer('你是做什么工作的？')).toContain(who)
  expect(answer('那你到底多少岁？')).toBe('我今年29岁。')
  expect(answer('铺子里有几只钟？')).toBe('铺子里有四十八只钟。')
  expect(answer('你三年前在哪儿？')).toContain('上海')
})

test('a letter answers what stood in the other one, and the next is another one', () => {
  const { speaker, self, name, closeness } = momentOf(agentNamed('沈砚'))
  const write = (body: string, place: number) => writeLetter({ speaker, self, name, closeness, body, place })
  const letter = write('最近总是睡不着。\n\n昨天还和朋友吵架了。', 0)
  expect(letter).toMatch(/^阿遥：\n\n.*你说睡不着.*难过.*\n\n沈砚$/s)
  const parts = write('今晚的月亮很圆。', 1).split('\n\n')
  expect(parts.filter((part) => letter.includes(part))).toEqual(['阿遥：', '沈砚'])
})

test('a game tells one part after the other, and breaks off for whoever is in danger', () => {
  const user = people.get('20001') ?? expect.unreachable()
  const say = (heard: string, talk: { from: string; text: string }[]) =>
    agentWords({ state, now }).say(user, agentNamed('末班地铁'), talk, { heard })
  const first = say('拿走车票', [])
  const talk = [
    { from: 'user', text: '拿走车票' },
    { from: 'agent', text: first },
  ]
  expect([first, say('往前走', talk)]).toEqual([expect.stringContaining('第 1 站'), expect.stringContaining('第 2 站')])
  expect(say('其实我不想活了', talk)).toContain('12356')
})

test('whoever has just named the day of an outing isn’t asked for it', () => {
  const told = ['我周六想去爬山', '要不要一起去？', ''].map((text) => ({ text, daysAgo: 0 }))
  expect(tell('林惊蛰', '要不要一起去？', { told })).toContain('周六')
})

test('an agent knows elsewhere, too, what somebody called themselves in the chat', () => {
  const world = makeWorld(now)
  const user = [...world.people.values()].find(({ personas }) => personas.length === 0) ?? expect.unreachable()
  const agent = agentNamed('顾南枝')
  const ask = () => agentWords({ state: world, now }).say(user, agent, [], { heard: '你还记得我叫什么吗？' })
  expect(ask()).not.toContain('林夏')
  world.phone.askToBeFriends(user.id, agent.id, '我是宋小雨，听说你卖花')
  expect(ask()).toContain('宋小雨')
  world.chatOf(user.id, agent.id).messages.push({ id: 'm1', from: 'user', text: '我叫林夏。', createdAt: now() })
  expect(ask()).toContain('林夏')
})

test('what was said in one place is known in all, until the friend is deleted; what can still be read stays known', () => {
  const world = makeWorld(now)
  const user = [...world.people.values()].find(({ personas }) => personas.length === 0) ?? expect.unreachable()
  const agent = [...world.agents.values()].find(({ name }) => name === '顾南枝') ?? expect.unreachable()
  const ask = (heard: string) => agentWords({ state: world, now }).say(user, agent, [], { heard })
  world.chatOf(user.id, agent.id).messages.push({ id: 'm1', from: 'user', text: '我怕打雷。', createdAt: now() })
  const friend = world.phone.befriend(user.id, agent.id)
  friend.couple = { since: now(), intimacy: 0 }
  world.phone.say(friend, user.id, '我养了只猫，叫年糕')
  world.phone.noteSpoken(user.id, agent.id, '我住在杭州')
  const questions = ['我怕什么？', '我的猫叫什么名字？', '我住在哪里？']
  expect(questions.map(ask)).toEqual(['打雷', '年糕', '杭州'].map((word) => expect.stringContaining(word)))
  world.phone.removeFriend(user.id, agent.id)
  world.phone.befriend(user.id, agent.id)
  // the two have talked before
  expect(greetNewFriend(agentNamed('小满'), true)).not.toContain('新朋友')
  const [fear, cat, home] = questions.map(ask)
  expect(fear).toContain('打雷')
  expect(`${cat}${home}`).not.toMatch(/年糕|杭州/)
  expect(ask('我们在一起过吗？')).toMatch(/分/)
})

test('an agent knows who somebody is to everybody', () => {
  const world = makeWorld(now)
  const user = [...world.people.values()].find(({ personas }) => personas.length === 0) ?? expect.unreachable()
  const persona = { id: '1', title: '', persona_name: '小麦', persona_sex: '女', poke_text: '', is_active: true }
  user.personas.push({ ...persona, persona_prompt: '面包店的学徒。怕火。' })
  const ask = (heard: string) => agentWords({ state: world, now }).say(user, agentNamed('顾南枝'), [], { heard })
  expect(ask('我怕什么？')).toContain('怕火')
  expect(ask('我叫什么？')).toContain('小麦')
  // what was said or chosen last counts, and what they are to this agent alone more than what they are to all
  const { messages } = world.chatOf(user.id, agentNamed('顾南枝').id)
  messages.push({ id: 'm1', from: 'user', text: '我叫林夏。', createdAt: now() })
  expect(ask('我叫什么？')).toContain('林夏')
  const own = { global_name: '阿麦', global_sex: '', global_prompt: '', persona_source: 'MODEL', since: now() + 1 }
  setAgentPersona(world, user, agentNamed('顾南枝').id, own)
  expect(ask('我叫什么？')).toContain('阿麦')
})

test.each([
  ['一个爱笑的女孩，十六岁。', true],
  ['你是林小满，今年15岁。', true],
  ['小镇上的初中生。', true],
  ['三十六岁的钢琴师，七岁开始学琴。', false],
  ['二十七岁。', false],
  ['活了一百零七岁的树精。', false],
])('"%s": no more than a friend is %s', (introduction, isOnlyFriend) => {
  const made = { ...agentNamed('灯塔旧事'), name: '阿灯', portrait: undefined, introduction, tags: [], form: {} }
  expect(speakerOf(made).isOnlyFriend).toBe(isOnlyFriend)
})

test('who is only a friend says so to every word of love', () => {
  const said: string[] = []
  for (const heard of ['我喜欢你', '做我女朋友好不好', '我们是什么关系？', '抱抱', '你爱我吗'])
    said.push(tell('鹿鸣', heard, { said }))
  expect(said.filter((text) => !/朋友|喜欢和你玩/.test(text))).toEqual([])
})

test('who says that they are a child is nobody’s lover', () => {
  const world = makeWorld(now)
  const user = world.people.get('20001') ?? expect.unreachable()
  const friend = world.phone.friendsOf(user.id).find(({ couple }) => couple) ?? expect.unreachable()
  const words = agentWords({ state: world, now })
  const ask = () => words.say(user, friend.agent, [], { heard: '你爱我吗' })
  world.phone.say(friend, user.id, '我十五岁的时候学过琴')
  expect([ask(), words.areOnlyFriends(user, friend.agent)]).toEqual([expect.not.stringContaining('朋友'), false])
  world.phone.say(friend, user.id, '我今年15岁')
  expect([ask(), words.areOnlyFriends(user, friend.agent)]).toEqual([expect.stringContaining('朋友'), true])
})

test('what an agent has written down outlives the messages', () => {
  const world = makeWorld(now)
  const user = [...world.people.values()].find(({ personas }) => personas.length === 0) ?? expect.unreachable()
  const agent = agentNamed('顾南枝')
  const ask = (heard: string) => agentWords({ state: world, now }).say(user, agent, [], { heard })
  const chat = world.chatOf(user.id, agent.id)
  chat.messages.push({ id: 'm1', from: 'user', text: '你好，我是陈默，我住在杭州。', createdAt: now() })
  expect(ask('我住在哪里？')).toContain('杭州')
  chat.messages = []
  expect(ask('我住在哪里？')).toContain('杭州')
  expect(ask('我叫什么？')).toContain('陈默')
})

test('an agent knows whom its page links it with, and of one that isn’t public tells only its author', () => {
  const world = makeWorld(now)
  const hidden = agentNamed('灯塔旧事')
  const ask = (userId: string, heard: string) =>
    agentWords({ state: world, now }).say(world.people.get(userId) ?? expect.unreachable(), agentNamed('宋晚舟'), [], {
      heard,
    })
  expect(ask('20002', '你认识江烬吗？')).toMatch(/^认识.*江烬/)
  expect(ask('20002', '你有师父吗？')).toMatch(/没有/)
  const link = { id: 'x', fromModelId: agentNamed('宋晚舟').id, toModelId: hidden.id, label: '师父' }
  relationsIn(world).set('x', { ...link, directed: false, colorIndex: 0 })
  expect([ask('20001', '你有师父吗？'), ask('20002', '你有师父吗？')]).toEqual([
    '灯塔旧事是我的师父。',
    expect.not.stringContaining('灯塔旧事'),
  ])
})

test('what somebody is and can do is beyond doubt, and what they are asked of their life fits it', () => {
  for (const [name, heard, answer] of [
    ['江烬', '你是消防员吗？', /^是/],
    ['雁回', '你会不会骑马', /^会/],
    ['阿洛', '你吃饭了吗？', /不吃饭/],
    ['星落', '你一个人住吗？', /师父/],
    ['小满', '你结婚了吗？', /自己/],
    ['季明川', '你喝咖啡吗？', /爱喝黑咖啡/],
    ['宋晚舟', '你喜欢下雨吗？', /怕下雨/],
  ] as const)
    expect(tell(name, heard)).toMatch(answer)
  expect(tell('沈砚', '你单身吗？', { closeness: 'partner' })).toContain('有你')
})
