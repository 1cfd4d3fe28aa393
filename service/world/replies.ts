import { writeSceneCard } from './agentHtml'
import { chanceOf } from './chance'

/**
 * What the sample agents answer. A message that begins with "#" asks for a certain course of the reply, so that
 * every path of the chat can be tried by hand:
 *
 *   #慢          the reply takes half a minute
 *   #长文        a long text, fifty pieces a second
 *   #排版 COUNT  Markdown that is COUNT thousand characters long already when it begins to grow
 *   #思考        the reply comes with its reasoning
 *   #卡片        a card of HTML between two sentences
 *   #状态        marks that an agent's display rules can turn into something else
 *   #断线        the stream ends in the middle
 *   #未完成      the reply breaks off and is not charged
 *   #错误 CODE   the stream brings an error with this code
 *   #拒绝 CODE   the service refuses without a stream
 */
export interface ReplyPlan {
  readonly pieces: readonly string[]
  /** Milliseconds between two pieces. */
  readonly pace: number
  readonly reasoning?: string
  readonly ending: 'done' | 'cut' | { readonly code: string; readonly message: string }
  readonly refusal?: { readonly code: number; readonly message: string }
}

const OPENINGS = [
  '（抬起头，安静地看了你一会儿）',
  '（窗外的雨声忽然近了一些）',
  '嗯……',
  '（把杯子往你那边推了推）',
  '你这样说，我倒想起一件事。',
  '（笑了一下，又很快收住）',
]

const MIDDLES = [
  '“慢一点说，我在听。”有些话放久了会变重，可也会变清楚。',
  '我以前也这样想过，后来发现，路是走着走着才有名字的。',
  '这件事不用今天就想明白。先把外套脱了，坐近一点。',
  '如果是我，大概会先去睡一觉，第二天再决定要不要难过。',
  '你总是把别人的事记得很牢，轮到自己，就说“没关系”。',
  '灯还亮着，茶也还热，你想聊多久都可以。',
  '你刚才停了一下。没说出口的那半句，留着也行。',
  '我不太会安慰人，但我很会陪人发呆。',
  '有一回我也走错了路，最后在那儿遇见了很好的人。',
  '别急着谢我，先把这口热的喝了。',
  '你刚才说的，我会记着，下次见面再问你。',
  '慢一点没关系，反正我哪儿也不去。',
]

const ENDINGS = ['所以，后来呢？', '你愿意再多说一点吗？', '（没有催你，只是把灯调暗了一格）', '我陪你。', '好不好？']

/** They fit wherever a story plays. */
const SCENES = [
  '一时没有人说话，连风也像是停了一停。',
  '远处传来一点动静，很快又安静下去。',
  '光慢慢移过来，照亮了你们之间的那一小块地方。',
  '谁也没有先开口，可谁也没有走开。',
  '有什么东西轻轻响了一声，大家都装作没有听见。',
  '有人往前走了半步，这一刻忽然变得要紧起来。',
  '影子换了一个方向，时间比想象中走得快。',
  '空气里有一点潮湿的味道，像有人刚从外面回来。',
]

const STORY = [
  '那天的海很安静，安静得像有人把声音收进了抽屉。',
  '他沿着堤岸一直走，口袋里装着半张旧车票和一颗没有舍得吃的糖。',
  '“你相信有人会在原地等吗？”她曾经这样问过他，而他当时没有回答。',
  '（风把窗帘吹起来，又轻轻放下）',
  '后来他才知道，等待不是站着不动，而是每走一步，都记得回头看一眼来时的灯。',
  '雨下起来的时候，整座城的招牌都在水里倒着写字。',
]

/** A sentence or ten, the same each time for the same seed. */
export function writeText(seed: string, sentences = 3): string {
  // seeds often differ in their last sign alone, which chance hardly notices
  const { pick } = chanceOf(`${seed} says`)
  // nobody says the same twice in one breath
  const first = MIDDLES.indexOf(pick(MIDDLES))
  const parts = Array.from(
    { length: Math.max(sentences - 2, 1) },
    (_, place) => MIDDLES[(first + place * 5) % MIDDLES.length],
  )
  return [pick(OPENINGS), ...parts, pick(ENDINGS)].join(sentences > 5 ? '\n\n' : '')
}

/** What a narrator tells between the lines of the others. */
export function narrate(seed: string): string {
  const first = SCENES.indexOf(chanceOf(seed).pick(SCENES))
  return `${SCENES[first]}${SCENES[(first + 3) % SCENES.length]}`
}

function writeStory(): string {
  const paragraphs = Array.from({ length: 60 }, (_, index) =>
    [0, 1, 2].map((step) => STORY[(index * 3 + step * (index % 5)) % STORY.length]).join(''),
  )
  return paragraphs.join('\n\n')
}

/** Markdown without an end: each section has a heading, stressed words, a list and a quote. */
const writeSection = (place: number) =>
  [
    `## 第 ${place + 1} 节`,
    `${STORY[place % STORY.length]}**${MIDDLES[place % MIDDLES.length]}**`,
    MIDDLES.map((text) => `- ${text}`).join('\n'),
    `> ${STORY[(place + 1) % STORY.length]}`,
  ].join('\n\n')

function writeLongMarkdown(thousands: number): string[] {
  const sections = Array.from({ length: thousands * 4 + 10 }, (_, place) => writeSection(place)).join('\n\n')
  const start = thousands * 1000
  return [sections.slice(0, start), ...cutIntoPieces(sections.slice(start, start + 1500), 4)]
}

const cutIntoPieces = (text: string, size: number): string[] => text.match(new RegExp(`.{1,${size}}`, 'gsu')) ?? []

const ERROR_TEXTS: Record<string, string> = {
  '42830': '绑定手机号后才能继续聊天',
  '40071': '这个智能体已下架，只能查看聊天记录',
  '42910': '由于多次发送违规内容，聊天功能已被暂停',
  '42920': '青少年模式下无法使用该功能',
  '40201': '能量不足',
  INSUFFICIENT_ENERGY: '能量不足',
}

export function planReply(content: string | undefined, seed: string): ReplyPlan {
  const [, order = '', detail = ''] = /^#(\S+)\s*(.*)$/s.exec(content?.trim() ?? '') ?? []
  const text = writeText(`${seed}${content ?? ''}`)
  const usual = { pieces: cutIntoPieces(text, 4), pace: 35, ending: 'done' } as const
  const message = ERROR_TEXTS[detail] ?? '模型开小差了，请稍后再试'
  switch (order) {
    case '慢':
      return { ...usual, pace: 30_000 / usual.pieces.length }
    case '长文':
      return { ...usual, pieces: cutIntoPieces(writeStory(), 4), pace: 20 }
    case '排版':
      return { ...usual, pieces: writeLongMarkdown(Math.min(Number(detail) || 1, 30)), pace: 20 }
    case '思考':
      return { ...usual, reasoning: '对方的语气有点累。先接住情绪，再问一个容易回答的问题，不要急着给建议。' }
    case '卡片': {
      const card = `你看，就是这一页。\n\n${writeSceneCard('第一幕 · 雨夜', MIDDLES.slice(0, 3).join(''))}\n\n（把纸推到你面前）`
      return { ...usual, pieces: cutIntoPieces(card, 12) }
    }
    case '状态': {
      const marked = `${text}\n\n<status>心情：平静 · 好感 +1</status>`
      return { ...usual, pieces: cutIntoPieces(marked, 4) }
    }
    case '断线':
      return { ...usual, pieces: usual.pieces.slice(0, 8), ending: 'cut' }
    case '未完成':
      return {
        ...usual,
        pieces: usual.pieces.slice(0, 8),
        ending: { code: 'REPLY_GENERATION_FAILED_NOT_CHARGED', message: '回复生成中断，本次未扣能量' },
      }
    case '错误':
      return { ...usual, pieces: usual.pieces.slice(0, 2), ending: { code: detail || '500', message } }
    case '拒绝':
      return { ...usual, refusal: { code: Number(detail) || 500, message } }
    default:
      return usual
  }
}
