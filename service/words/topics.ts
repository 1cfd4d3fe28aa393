import { swapSides } from './sentences'

/** What both may have in mind: who speaks of a cat hears of a cat. */
const THINGS = /[猫狗羊兔鸟鱼海雨雪风花茶酒书琴歌星月灯梦面糖船车信画棋剑药伞冰云]/g
/** In these the same signs mean something else. */
const NO_THINGS =
  /[外里上下前后对当见方一]面|面[对前试]|星期|明星|相信|微信|信[号用息]|[个本上下]月|月底|花[了钱生]|海鸥|风格|歌词/g
export const thingsIn = (text: string): readonly string[] => text.replace(NO_THINGS, '').match(THINGS) ?? []

/** These stand in any question. */
const NO_TOPICS =
  /什么|怎么|第一个?|几个|个人|[昨今明]天|[早晚]上|现在|时候|平时|一[个下样]|自己|知道|觉得|喜欢|相信|[\p{P}\s你我他她它们这那哪里吗呢么啊吧呀的了过是不有没会在也都还就很最想要能去为和跟]/gu
/** What a question is about, in pairs of signs. */
export const topicsIn = (text: string): readonly string[] =>
  text
    .replace(NO_TOPICS, ' ')
    .split(' ')
    .flatMap((run) => Array.from(run.slice(1), (sign, place) => `${run[place]}${sign}`))

/** "可是我舍不得扔" is taken up as "你舍不得扔？"; what is long isn't said again. */
export function takeUp(heard: string): string | undefined {
  const [last = ''] = heard.match(/[^，。！？…,.!?~～\s]+(?=[^，。！？…,.!?~～\s]*$)/) ?? []
  const told = last.replace(/^(可是?|但是?|不过|后来|然后|所以|而且|结果|因为|就是?)+/, '')
  // "你放心" as "我放心？" makes no sense
  if (told.startsWith('你')) return undefined
  const turned = swapSides(told)
  return turned.length >= 3 && turned.length <= 9 ? `${turned}？` : undefined
}
