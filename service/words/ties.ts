import { isQuestion } from './questions'

/** Somebody whom an agent is linked with. */
export interface Tie {
  readonly name: string
  /** What the other one is called by it, where that is a word of its own: "师父". */
  readonly role: string
  /** As the agent says it: "江烬是我的师父。" */
  readonly text: string
}

/** Here both are the same to each other, or the word names both. */
const MUTUAL =
  /(?<![男女])友$|[敌邻伴]$|恋人|情侣|夫妻|夫妇|同[事学僚门乡窗]|搭档|知己|对手|邻居|闺蜜|师徒|主仆|君臣|兄[妹弟]|姐[妹弟]|[父母][子女]/
/** What one does or feels for the other. */
const DEED = /^(?:暗恋|单恋|喜欢|爱慕|讨厌|崇拜|仰慕|追求|保护|守护|追随|效忠)$/
const REVERSED: Readonly<Record<string, string>> = {
  师父: '徒弟',
  徒弟: '师父',
  老师: '学生',
  学生: '老师',
  主人: '仆人',
  仆人: '主人',
}

/** The label says what the second one is to the first; `isFirst`: the agent who speaks is that one. */
export function tieOf(name: string, label: string, isFirst: boolean): Tie {
  if (!label) return { name, role: '', text: `${name}是我的熟人。` }
  if (MUTUAL.test(label)) return { name, role: label, text: `我和${name}是${label}。` }
  if (DEED.test(label)) return { name, role: '', text: isFirst ? `我${label}${name}。` : `${name}${label}我。` }
  const role = isFirst ? label : REVERSED[label]
  return role ? { name, role, text: `${name}是我的${role}。` } : { name, role: '', text: `我是${name}的${label}。` }
}

/** "你有师父吗？", "你的师父是谁？"; any friend is a "朋友", and "表姐弟" have a "表弟". */
function asksFor(question: string, role: string): boolean {
  const [, asked = ''] = /你(?:有没有|有|的)?个?([^我你，。！？?]*)/.exec(question) ?? []
  const [kin = ''] = /^[表堂]?[哥姐弟妹]{1,2}/.exec(asked) ?? []
  return (
    (role !== '' && asked.startsWith(role)) ||
    (role.endsWith('友') && /^朋友(?!圈)/.test(asked)) ||
    (kin !== '' && [...kin.replaceAll('哥', '兄')].every((sign) => role.includes(sign)))
  )
}

/** Answers a question about somebody whom the agent is linked with, by their name or by what they are to it. */
export function recallTie(question: string, ties: readonly Tie[]): string | undefined {
  if (!isQuestion(question)) return undefined
  const named = ties.filter(({ name }) => name && question.includes(name))
  const found = named.length > 0 ? named : ties.filter(({ role }) => asksFor(question, role))
  if (found.length === 0) return undefined
  return `${/认识/.test(question) ? '认识。' : ''}${found.map(({ text }) => text).join('')}`
}
