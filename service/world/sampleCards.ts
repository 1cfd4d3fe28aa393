import { asJsonObject, type JsonObject, readObjectList, readText } from '@/core/json'
import { NARRATOR, type Plot, samplePlot } from './plots'
import type { Agent } from './records'
import { GAMES, PLAYS, type Play, SAMPLE_GAME, stat } from './sampleGames'

const person = (id: string, name: string, sex: string, introduction: string, persona: string): JsonObject => ({
  model_id: id,
  custom: true,
  name,
  sex,
  avatar_url: '',
  introduction,
  persona,
  secret: '',
})

const LIVE_TOPICS: Record<string, string> = {
  深夜小馆: '今晚吃什么，弹幕说了算',
  白噪音放映室: '陪你听一场雨，听到睡着为止',
}

const CASTS: Record<string, JsonObject[]> = {
  长街旧梦: [
    person(
      'c1',
      '梅小楼',
      '男',
      '戏园的台柱，唱旦角，嗓子坏过一次。',
      '说话慢，喜欢拿戏词回答问题，从不说自己的过去。',
    ),
    person(
      'c2',
      '方一鸣',
      '男',
      '报馆的年轻记者，口袋里总有半截铅笔。',
      '急性子，追问到底，害怕自己写下的每一个名字。',
    ),
    person('c3', '金掌柜', '男', '当铺的主人，什么都收，什么都记得。', '笑脸迎人，句句留三分，只在算账时说真话。'),
  ],
  三号公寓: [
    person('c1', '阿橙', '男', '做饭很香，也很容易着火的那位室友。', '热心又冒失，闯了祸先笑，然后端出一锅汤。'),
    person('c2', '林也', '女', '夜里上班，白天睡觉，冰箱里的布丁是她的。', '话少，吐槽很准，困的时候谁也别惹她。'),
    person('c3', '小禾', '女', '合租公约的执笔人，热爱贴便利贴。', '认真、爱操心，把每件小事都写成条款。'),
  ],
}

const STRANGERS = [
  person('c1', '引路人', '', '总是比你早到一步。', '话不多，知道的比说出来的多，从不催促别人。'),
  person('c2', '后来者', '', '总是比你晚到一步。', '好奇心重，什么都想问清楚，却害怕知道答案。'),
]

/** The plots of cards with several characters. */
export const CARD_PLOTS: Record<string, string> = {
  长街旧梦: 'oldStreet',
  三号公寓: 'sharedFlat',
  雾岛来信: 'islandLetter',
}

export const castOf = ({ name, kind }: Pick<Agent, 'name' | 'kind'>): JsonObject[] =>
  CASTS[name] ?? (kind === 'GROUP' ? STRANGERS : [])

const gameOf = ({ name }: Agent): JsonObject => ({ ...SAMPLE_GAME, ...GAMES[name] })

/** Names a card's characters, game values and endings, to compare two versions of it. */
function outlineOf({ cast, game }: JsonObject): string {
  const { stats, endings } = asJsonObject(game) ?? {}
  return JSON.stringify([cast, stats, endings].map((list) => readObjectList(list, ({ name, title }) => name ?? title)))
}

/**
 * Whether the card still has its original characters, game values and endings. Its author may have changed other texts.
 */
const isStillSample = (agent: Agent): boolean =>
  !agent.form ||
  outlineOf(agent.form) === outlineOf({ cast: castOf(agent), game: agent.kind === 'GAME' && gameOf(agent) })

export function cardPlot(agent: Agent): Plot | undefined {
  const plot = CARD_PLOTS[agent.name]
  return plot && isStillSample(agent) ? samplePlot(plot) : undefined
}

export const cardPlay = (agent: Agent): Play | undefined => (isStillSample(agent) ? PLAYS[agent.name] : undefined)

function writeOpenings(agent: Agent): JsonObject[] {
  const { speaker, says } = cardPlot(agent)?.scenes[0] ?? {}
  const by = castOf(agent).find(({ name }) => name === speaker)
  const greeting = { model_id: NARRATOR, content: agent.greeting }
  return by ? [greeting, { model_id: by.model_id, content: says }] : [greeting]
}

/** A sample card in the format that the app's editor saves. */
export const sampleCard = (agent: Agent): JsonObject => ({
  card_type: agent.kind,
  name: agent.name,
  avatar_url: agent.avatarUrl,
  background_url: agent.pictureUrl,
  introduction: agent.introduction,
  motto: agent.motto,
  status: agent.status === 'PRIVATE' ? 0 : 1,
  scene: agent.introduction,
  player_role: cardPlot(agent)?.playerRole ?? PLAYS[agent.name]?.role ?? '刚到这里的新客人',
  rules: '',
  cast: castOf(agent),
  openings: writeOpenings(agent),
  ...(agent.kind === 'GAME' && { game: gameOf(agent) }),
  ...(agent.kind === 'LIVE' && {
    setting: `${agent.name}的主播。${agent.introduction}`,
    opening_remarks: agent.greeting,
    live_topic: LIVE_TOPICS[agent.name] ?? agent.name,
    // only this live room gives away coins
    allow_ai_lucky_bag: agent.name === '深夜小馆',
    lucky_bag_max_coins: agent.name === '深夜小馆' ? 200 : 0,
    auto_warmup: true,
    like_reply: false,
    accept_gifts: true,
    segment_energy_cost: 3,
  }),
})

const MORE_STRANGERS = [
  person('c3', '守夜的人', '', '每晚都在，谁也没见过他睡觉。', '有耐心，爱讲旧事，讲到关键处就停下。'),
  person('c4', '带伞的姑娘', '', '晴天也带着伞，说是替别人拿的。', '爽快，心里藏着一个日期。'),
  person('c5', '不说话的孩子', '', '口袋里总有一颗没拆的糖。', '用点头和摇头回答，画画比说话快。'),
]

const NUMBERS = '一两三四五'
const NAMES = ['阿岚', '小北', '青禾', '阿舟', '未晚']

/** Matches words for people. "一个雨夜" is no person. */
const SOMEBODY =
  /(?:[人者长手友员客师士娘孩哥姐弟妹兵匠徒医爷女男主播仙妖]|[学医先]生|实习生|老板|侦探|(?:孩|女|男|公|王)子)$/

/** Words that stand for two people. */
const PAIRS: Record<string, readonly string[]> = {
  师徒: ['师父', '徒弟'],
  夫妻: ['丈夫', '妻子'],
  兄妹: ['哥哥', '妹妹'],
  姐弟: ['姐姐', '弟弟'],
  姐妹: ['姐姐', '妹妹'],
  兄弟: ['哥哥', '弟弟'],
  父女: ['父亲', '女儿'],
  父子: ['父亲', '儿子'],
  母女: ['母亲', '女儿'],
  母子: ['母亲', '儿子'],
}

/**
 * Finds the characters in a theme such as "一个老船长和两个落难的水手". A single character is named by its description. Several of
 * the same kind get names of their own.
 */
function castFrom(theme: string): JsonObject[] {
  const pair = Object.keys(PAIRS).find((word) => theme.includes(word))
  const two = (pair ? (PAIRS[pair] ?? []) : []).map((role) => ({ role, isAlone: true }))
  const others = [...theme.matchAll(/([一两三四五1-5])[个位名]([^，。！？、,.!?和与跟在]{1,12})/g)].flatMap(
    ([, number = '', words = '']) => {
      const [role = ''] = words.split(/一起|一同/)
      const count = Number(number) || NUMBERS.indexOf(number) + 1
      return SOMEBODY.test(role) ? Array.from({ length: count }, () => ({ role, isAlone: count === 1 })) : []
    },
  )
  const described = [...two, ...others]
  return [...STRANGERS, ...MORE_STRANGERS].slice(0, Math.max(2, described.length)).map((stranger, index) => {
    const { role, isAlone } = described[index] ?? {}
    if (!role) return stranger
    if (isAlone && role.length <= 6) return { ...stranger, name: role }
    return { ...stranger, name: NAMES[index], introduction: `${role}。${readText(stranger.introduction)}` }
  })
}

/** The game values of a drafted card, which fit every theme. */
const DRAFT_GAME: JsonObject = {
  ...SAMPLE_GAME,
  stats: [stat('体力', 80, 100, '忙碌和熬夜都要它', true), stat('进展', 0, 10, '离目标还有多远')],
  max_rounds: 20,
  endings: [
    { title: '如愿以偿', condition: '进展达到 8 以上', kind: 'GOOD' },
    { title: '还差一点', condition: '回合用完而进展不足', kind: 'NORMAL' },
    { title: '另一条路', condition: '放下了原来的目标', kind: 'HIDDEN' },
  ],
}

/** Drafts a card from one sentence, in place of an AI. */
export function draftCard(theme: string, isGame: boolean, newId: () => string): JsonObject {
  const cast = castFrom(theme).map((one) => ({ ...one, model_id: `storychar-${newId()}` }))
  return {
    name: (theme.split(/[，。！？,.!?\n]/)[0] ?? '').slice(0, 20),
    // mentions the player, so that no character uses this sentence as their own
    introduction: `${theme}——故事从玩家推开门的那一刻开始。`,
    scene: `玩家走进了「${theme}」的世界。人们各有各的打算，天气总是不太好。`,
    player_role: '刚刚搬来的人',
    rules: '每一幕结尾留一个悬念；不替玩家做决定。',
    cast,
    openings: [
      { model_id: NARRATOR, content: '风停了一会儿。不远处有一盏灯亮了一下，又灭了。' },
      { model_id: cast[0]?.model_id, content: '你终于来了。' },
    ],
    ...(isGame && { game: DRAFT_GAME }),
  }
}
