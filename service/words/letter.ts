import { takeTurn } from '../world/chance'
import { isQuestion, sentencesOf } from './sentences'
import { type Moment, speak } from './speak'

const FRAMES = [
  ['你的信到了。我把手边的事放下，从头读了两遍。', '信不用急着回，日子慢慢过。'],
  ['信封拆得很小心，一点也没有撕坏。谢谢你肯花时间写这么多字。', '下次来信，告诉我你窗外是什么样子。'],
  ['收到信，我先把手擦干净，才舍得拆。', '先写到这里。愿你这几天都睡得安稳。'],
  ['信收到了。字数比我想的多，我都看完了。', '我不会写结尾。就这样，盼你的下一封。'],
] as const
const READ = ['你写的那些，我一句一句看完了。', '有几句，我看了很久。', '你把那么小的事也写进来，我很喜欢。']
/** Letters are read again later, so they don't mention what happened "this morning". */
const OF_A_DAY = /今[早晨天日晚夜]|昨[天日晚夜]|刚[才刚]/

/**
 * Writes the agent's answer to a letter. `place` is the number of earlier letters, so that each answer is different.
 */
export function writeLetter(moment: Moment, body: string, place: number): string {
  const { speaker, self, name, closeness } = moment
  const shift = place + self.length
  const [arrival, end] = takeTurn(FRAMES, shift)
  const asked = sentencesOf(body).filter(isQuestion).slice(0, 2)
  const answers = asked.map((heard) => speak({ ...moment, heard }))
  const life = speaker.life.filter((text) => !OF_A_DAY.test(text))
  const news = life.length > 1 ? takeTurn(life, place * 2) + takeTurn(life, place * 2 + 1) : life.join('')
  return [
    `${name}：`,
    arrival,
    answers.length > 0 ? `你问的，我答在这里：${answers.join('')}` : takeTurn(READ, shift),
    news && `说说我这边。${news}`,
    closeness === 'partner' ? `${end}想你。` : end,
    self,
  ]
    .filter(Boolean)
    .join('\n\n')
}
