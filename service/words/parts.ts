import { asksAgent, type Occasion, readName, readOccasion } from './occasions'
import { sentencesOf } from './sentences'

/** More answers at once would be a list. */
const MOST = 2

/** "你呢？" and "对吗？" mean what was said before them. */
const LEANS =
  /^(?:那?你呢|你觉得呢|对[吧吗]|是[吧吗]|好[吗么]|好不好|行吗|可以吗|真的吗|(?:你|还)*记(?:得|住)了?[吗没]|为什么|怎么办|后来呢)/
/** "你呢？有没有想我？" asks only once. */
const BARE = /^那?你呢[？?]$/
/** "你叫什么？喜欢吃什么？" */
const LACKS_SUBJECT = /^(?:平时|最|今年)?(?:喜欢|会|住|是|爱|怕|多|几岁|养|吃|在|有没有|睡|(.)不\1)/
/** "你记得我叫什么，怕什么吗？" goes on asking about whoever asks. */
const whomOf = (before: string) => (/(?:记得|知道|忘了?)我/.test(before) ? '记得我' : '你')
const GREETING = /^(?:[你您]好|嗨|哈喽|嘿|喂|早上好|中午好|下午好|晚上好|早安?)[呀啊哦]?(?:[，。！～~,!\s]+|$)/
/** Beside these nothing else counts. */
const HEAVY: readonly Occasion[] = ['crisis', 'danger', 'human', 'grief', 'night', 'bye', 'silent']
/** What is worth a word of its own beside a question. */
const LIGHT: readonly Occasion[] = ['statement', 'nod', 'laugh', 'thing', 'called', 'hello', 'glad']

/** "你喝咖啡吗，我去买两杯" asks before it tells; "你知道吗，我……" only tells. */
const ASKS_FIRST = /^(你(?!.{0,3}(?:知道|记得|懂|听说|在))[^，,]+吗)[，,](我.+)$/

const ASKS = /哪|什么|谁|几[岁个点]|多[大少高久]|[吗呢]$/
/** "你住在哪里，今年多大？" are two questions. */
function questionsIn(sentence: string): readonly string[] {
  const [, question, rest] = ASKS_FIRST.exec(sentence) ?? []
  if (question && rest) return [`${question}？`, rest]
  const clauses = sentence.replace(/[?？]+$/, '').split(/[，,]/)
  return clauses.length > 1 && clauses.every((clause) => ASKS.test(clause))
    ? clauses.map((clause) => `${clause}？`)
    : [sentence]
}

export interface Parts {
  readonly greets: boolean
  /** What is answered, in this order; never empty. */
  readonly texts: readonly string[]
}

/** Several questions in one message get an answer each; anything else is answered as a whole. */
export function partsOf(heard: string): Parts {
  const [first = ''] = sentencesOf(heard.trim())
  // "你好，我是阿南" says a name only as a whole
  const greeting = readName(first) ? '' : (GREETING.exec(heard.trim())?.[0] ?? '')
  const rest = heard.trim().slice(greeting.length)
  if (!rest) return { greets: false, texts: [heard] }
  if (HEAVY.includes(readOccasion(heard).occasion)) return { greets: false, texts: [heard] }
  const units: string[] = []
  for (const sentence of sentencesOf(rest).flatMap((one) => questionsIn(one.trim()))) {
    const before = units.at(-1)
    if (before && (LEANS.test(sentence) || BARE.test(before))) units.splice(-1, 1, before + sentence)
    else
      units.push(
        before && asksAgent(before) && LACKS_SUBJECT.test(sentence) ? `${whomOf(before)}${sentence}` : sentence,
      )
  }
  const greets = greeting !== ''
  const questions = units.filter(asksAgent)
  if (questions.length === 0 || units.length === 1) return { greets, texts: [rest] }
  const told = units.filter((unit) => !asksAgent(unit) && !LIGHT.includes(readOccasion(unit).occasion))
  const chosen = [...questions.slice(0, MOST), ...told].slice(0, MOST)
  return { greets, texts: units.filter((unit) => chosen.includes(unit)) }
}

/** One message of several answers: only the last one may ask back. */
export const joinAnswers = (answers: readonly string[]): string =>
  answers
    .map((answer, place) =>
      place < answers.length - 1 ? answer.replace(/(?<=[。！～…])[^。！？～…]+？$/, '') : answer,
    )
    .join('')
