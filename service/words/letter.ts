import { takeTurn } from '../world/chance'
import type { Closeness } from './answers'
import { type Occasion, readOccasion } from './occasions'
import { sentencesOf } from './sentences'
import { FACTS } from './signs/life'
import type { Speaker } from './speaker'
import type { Temper } from './tempers'

/** How each temper begins a letter, and how it ends one. */
const FRAMES: Record<Temper, readonly (readonly [arrival: string, end: string])[]> = {
  gentle: [
    ['你的信到了。我把手边的事放下，从头读了两遍。', '信不用急着回，日子慢慢过。'],
    ['信封拆得很小心，一点也没有撕坏。谢谢你肯花时间写这么多字。', '下次来信，告诉我你窗外是什么样子。'],
    ['收到信，我先把手擦干净，才舍得拆。', '先写到这里。愿你这几天都睡得安稳。'],
  ],
  cool: [
    ['信收到了。字数比我想的多，我都看完了。', '不会写结尾。就这样。'],
    ['信到了，站着读完的。回信坐下来写，算是诚意。', '有事写信，没事也可以。'],
    ['来信已阅，没有错别字。有一处墨点，我猜你停了很久。', '别回得太快，我写得慢。'],
  ],
  lively: [
    ['收到信啦！我先绕着它转了两圈才敢拆！', '快回信！不许超过三天！……好吧，五天！'],
    ['居然是手写的信！我读得太快，又倒回去重新慢慢读了一遍。', '纸写满了，剩下的用力想一想，你应该能收到！'],
    ['今天最好的事就是这封信！信封我留着，当书签！', '下一封要写长一点哦，我等着！'],
  ],
  old: [
    ['见字如面。来信已到，展读再三。', '纸短情长，就此搁笔。望多珍重。'],
    ['信到时茶尚温。读罢，茶凉了。', '路远，信慢，不必着急。盼复。'],
    ['来信收悉。你的字里有风，想必写的时候开着窗。', '冷暖多顾惜。余言后叙。'],
  ],
}

/** What a letter says to what stood in the other one. */
const ANSWERS: { readonly [on in Occasion]?: readonly string[] } = {
  sad: [
    '你写到难过的那一段，我读得很慢。那些事不用急着过去，写下来的时候，它已经轻了一点。',
    '信里有一行的字压得很重，我看见了。难过就难过着，我陪你把这一页翻完。',
  ],
  tired: [
    '你说累。那就准许自己偷一天懒，别人问起，就说是我写信吩咐的。',
    '累的时候还肯提笔，我很珍惜。下一封写短些，一句“还好”也算信。',
  ],
  sick: ['身子不舒服，还写这么长的信。先把自己养好，回信的事排在后面。'],
  sleepless: [
    '你说睡不着。下次再醒着，就把这封信翻出来，我写得这样絮叨，读到一半你就困了。',
    '睡不着的夜里，别看钟。想一想，这世上有一封信正慢慢往你那里走。',
  ],
  love: [
    '你写在纸上的那句话，我看了很久，最后把信折好，收在最里面的那一格。',
    '有一句话，你写得比别的字都小。我还是看见了，也收下了。',
  ],
  glad: ['你高兴的那一段，字都是往上飞的，我在这边也跟着笑了。', '读到好消息的时候，我把那一行又念了一遍，念出了声。'],
  work: [
    '你手上的事，一件一件来。做完一件就在纸上划掉，划掉的那一下，是算数的。',
    '忙的事你只写了半行，我猜真正忙的时候，远不止半行。别忘了吃饭。',
  ],
  food: ['你写到吃的那几行，我读得有点饿。替我多吃一口。', '吃的那一段写得最好，隔着信纸都闻得见。'],
  weather: [
    '你把那边的天气写得真清楚，我读着，几乎要去找伞。',
    '你那边的冷暖，我从信里知道了。出门多带一件，算我托你的。',
  ],
  birthday: ['生日快乐。信走得慢，祝福可能迟到，心意没有。'],
  advice: ['你问我该怎么办。我不敢替你选，只想说，你写到其中一边的时候，字忽然变松了。'],
  thanks: ['不用谢我。你肯写信来，该说谢谢的是我。', '谢谢两个字，我原样寄还给你。'],
  sorry: ['道歉的话不必再写了，我早就没有放在心上。'],
  outing: ['你说想一起出去走走，我当真了。日子你定，路我来认。'],
}
const ANY_ANSWERS = [
  '你写的那些，我一句一句看完了。纸上的话比当面说的慢，正好够我想一想。',
  '有几句我看了很久。不是看不懂，是想多留一会儿。',
  '你把那么小的事也写进来，我很喜欢。大事人人都会说，小事只说给想说的人听。',
]

/** Letters are kept and read again: what happened "this morning" is left to the chats, where it is told once. */
const OF_A_DAY = /今[早晨天日晚夜]|昨[天日晚夜]|刚[才刚]/

export interface Letter {
  readonly speaker: Speaker
  readonly self: string
  readonly name: string
  readonly closeness: Closeness
  readonly body: string
  /** How many the two have exchanged: no answer is like the one before. */
  readonly place: number
}

/** An answer on paper: that the letter came, a word to what stood in it, how things are here, and an end. */
export function writeLetter({ speaker, self, name, closeness, body, place }: Letter): string {
  // not all begin with the first one
  const shift = place + self.length + (self.codePointAt(0) ?? 0)
  const [arrival, end] = (place === 0 && speaker.letter) || takeTurn(FRAMES[speaker.temper], shift)
  const touched = new Set(
    sentencesOf(body).flatMap((sentence) => {
      const { occasion } = readOccasion(sentence)
      const answers = ANSWERS[occasion]
      if (answers) return takeTurn(answers, shift)
      const fact = FACTS.includes(occasion) && speaker[occasion]
      return fact ? `你问的，我答在这里：${fact}` : []
    }),
  )
  const life = speaker.life.filter((text) => !OF_A_DAY.test(text))
  const news = life.length > 1 ? [takeTurn(life, place * 2), takeTurn(life, place * 2 + 1)].join('') : life.join('')
  const paragraphs = [
    `${name}：`,
    arrival,
    [...touched].slice(0, 2).join('') || takeTurn(ANY_ANSWERS, shift),
    news && `说说我这边。${news}`,
    closeness === 'partner' ? `${end}\n\n想你。` : end,
    self,
  ]
  return paragraphs.filter(Boolean).join('\n\n')
}
