import { sentencesOf } from '../words/sentences'
import { chooseFresh } from '../words/speak'
import { chanceOf } from '../world/chance'

/** What the narrator tells between the characters' lines. These texts fit every story. */
const SCENES = [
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
  '你听见自己的呼吸，比刚才慢了一些。',
  '不知是谁轻轻笑了一声，气氛松了下来。',
  '有一阵风经过，带走了半句没说完的话。',
  '你们站得比刚才近了一点，谁也没有提起。',
  '四周的声音一层一层退远，只剩下眼前的人。',
  '有人低头理了理袖口，像在给自己争取一点时间。',
]

/** What agents think, for commands that show their thoughts. */
const THOUGHTS = [
  '刚才那句话，我其实想了三遍才说出口。',
  '别盯着看，会被发现的。……好吧，再看一眼。',
  '要是现在把话题岔开，会不会显得太刻意？',
  '原来安静也可以是两个人的。',
  '再问一句吧。不，等一等，让对方先说。',
  '这一刻要是能折起来放进口袋就好了。',
  '奇怪，准备好的话一句也想不起来了。',
  '下次见面，得找个更像样的借口。',
  '如果现在笑出来，就什么都藏不住了。',
  '手放在哪里才显得自然？以前从没想过这个问题。',
  '时间能不能走慢一点，就一点。',
  '这句先记着，等睡不着的时候再拿出来想。',
]

function chooseTwo(texts: readonly string[], others: readonly string[], seed: string, said: readonly string[]): string {
  const chance = chanceOf(`${seed} tells`)
  const first = chooseFresh(texts, chance, said)
  return first + chooseFresh(others, chance, [...said, first])
}

/** `texts` are the author's texts about the story. The narrator quotes each of their sentences once. */
export function narrate(seed: string, said: readonly string[] = [], texts: readonly string[] = []): string {
  const memories = texts
    .flatMap(sentencesOf)
    .map((sentence) => sentence.trim())
    .filter((sentence) => sentence.length <= 40 && !said.some((line) => line.includes(sentence)))
  return chooseTwo(SCENES, memories.length > 0 ? memories.map((text) => `你想起一句话：“${text}”`) : SCENES, seed, said)
}

export const think = (seed: string, said: readonly string[]): string => chooseTwo(THOUGHTS, THOUGHTS, seed, said)
