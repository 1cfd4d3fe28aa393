import { writeSceneCard } from './agentHtml'

/**
 * Plans how the replies of agents arrive. Their texts come from `service/words`. Messages with "#" request a certain
 * kind of reply, to try out every path of the chat by hand:
 *
 *   #慢          the reply takes half a minute
 *   #长文        a long text, in fifty pieces a second
 *   #排版 COUNT  Markdown that begins with COUNT thousand characters and then grows
 *   #思考        the reply comes with its reasoning
 *   #卡片        a card of HTML between two sentences
 *   #状态        marks that an agent's display rules can replace
 *   #断线        the stream ends in the middle
 *   #未完成      the reply breaks off and is not charged
 *   #错误 CODE   the stream contains an error with this code
 *   #拒绝 CODE   the service refuses with this code, without a stream
 */
export interface ReplyPlan {
  readonly pieces: readonly string[]
  /** Milliseconds between two pieces. */
  readonly pace: number
  readonly reasoning?: string
  readonly ending: 'done' | 'cut' | { readonly code: string; readonly message: string }
  readonly refusal?: { readonly code: number; readonly message: string }
}

const STORY = [
  '那天的海很安静，安静得像有人把声音收进了抽屉。',
  '他沿着堤岸一直走，口袋里装着半张旧车票和一颗没有舍得吃的糖。',
  '“你相信有人会在原地等吗？”她曾经这样问过他，而他当时没有回答。',
  '（风把窗帘吹起来，又轻轻放下）',
  '后来他才知道，等待不是站着不动，而是每走一步，都记得回头看一眼来时的灯。',
  '雨下起来的时候，整座城的招牌都在水里倒着写字。',
]

function writeStory(): string {
  const paragraphs = Array.from({ length: 60 }, (_, index) =>
    [0, 1, 2].map((step) => STORY[(index * 3 + step * (index % 5)) % STORY.length]).join(''),
  )
  return paragraphs.join('\n\n')
}

/** A section of an endless Markdown text, with a heading, emphasis, a list and a quote. */
const writeSection = (index: number) =>
  [
    `## 第 ${index + 1} 节`,
    `${STORY[index % STORY.length]}**${STORY[(index + 2) % STORY.length]}**`,
    STORY.map((text) => `- ${text}`).join('\n'),
    `> ${STORY[(index + 1) % STORY.length]}`,
  ].join('\n\n')

function writeLongMarkdown(thousands: number): string[] {
  const sections = Array.from({ length: thousands * 4 + 10 }, (_, index) => writeSection(index)).join('\n\n')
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

/** The message without such a command. */
export const withoutOrder = (content: string): string => content.replace(/^\s*#\S+\s*/, '')

/** Plans how the answer to a message arrives. `text` is the answer. */
export function planReply(content: string | undefined, text: string): ReplyPlan {
  const [, order = '', detail = ''] = /^#(\S+)\s*(\S*)/.exec(content?.trim() ?? '') ?? []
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
      const card = `你看，就是这一页。\n\n${writeSceneCard('第一幕 · 雨夜', STORY.slice(0, 3).join(''))}\n\n（把纸推到你面前）`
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
