import { chanceOf } from '../world/chance'
import { PLAIN } from './answers'
import { readOccasion } from './occasions'

/** What a narrator sees between the lines of the others. They fit wherever a story plays. */
export const SCENES = [
  '一时没有人说话，连时间也像是停了一停。',
  '远处传来一点动静，很快又安静下去。',
  '光慢慢移过来，照亮了你们之间的那一小块地方。',
  '谁也没有先开口，可谁也没有走开。',
  '有什么东西轻轻响了一声，大家都装作没有听见。',
  '有人往前走了半步，这一刻忽然变得要紧起来。',
  '影子换了一个方向，时间比想象中走得快。',
  '空气里有一点潮湿的味道，像有人刚从外面回来。',
  '有人想说什么，张了张口，又把话咽了回去。',
  '很远的地方亮了一下，看不清是什么。',
]

/** What goes through somebody's head: for whoever may look into it. */
const THOUGHTS = [
  '刚才那句话，我其实想了三遍才说出口。',
  '别盯着看，会被发现的。……好吧，再看一眼。',
  '要是现在把话题岔开，会不会显得太刻意？',
  '原来安静也可以是两个人的。',
  '再问一句吧。不，等一等，让对方先说。',
  '这一刻要是能折起来放进口袋就好了。',
]

/** What the people of a story say in it, whoever plays them: their own life is elsewhere. */
const ANSWERS = [
  '你问到要紧的地方了。可这话，现在还不能说。',
  '我知道的只有这些，剩下的得我们自己去找。',
  '你先告诉我，你为什么想知道？',
  '不是我不肯说，是说了你也不会信。',
  '再问下去，你就回不了头了。……还要问吗？',
  '这话我只说一次，你记好：别相信太顺利的事。',
]
const LINES = [
  '这件事没有看上去那么简单。',
  '先别出声，你听。',
  '你要是信我，就跟紧一点。',
  '有人比我们先来过。',
  '你看见的，未必就是全部。',
  '别回头，往前走。',
  '再等等。现在谁都不太像自己。',
  '我原本不打算卷进来的，现在晚了。',
  '你和他们不一样。他们只想要一个答案。',
  '如果我没有回来，你就自己先走。',
]
const GESTURES = ['停了一下', '看了你一眼', '把声音压低了些', '往前走了半步', '没有马上接话', '望向远处']

/** Neighbours in the list; those that were told before only when there are no others. */
function choose(texts: readonly string[], count: number, seed: string, said: readonly string[]): string {
  const fresh = texts.filter((text) => !said.some((line) => line.includes(text)))
  const pool = fresh.length >= count ? fresh : texts
  const first = pool.indexOf(chanceOf(`${seed} tells`).pick(pool))
  return Array.from({ length: count }, (_, place) => pool[(first + place) % pool.length]).join('')
}

export const narrate = (seed: string, said: readonly string[] = []) => choose(SCENES, 2, seed, said)
export const think = (seed: string) => choose(THOUGHTS, 2, seed, [])

/** In a story, too, whoever is in danger hears something else than the next line. */
export function playRole(seed: string, heard: string, said: readonly string[] = []): string {
  if (readOccasion(heard).occasion === 'crisis') return PLAIN.crisis[0] ?? ''
  const gesture = choose(GESTURES, 1, seed, said.slice(-4))
  return `（${gesture}）${choose(/[?？]/.test(heard) ? ANSWERS : LINES, 1, seed, said)}`
}
