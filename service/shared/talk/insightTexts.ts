/*
 * Fills fixed Chinese texts with an agent's name and the user's last two messages. quote picks
 * each message or a stock phrase, and writeInsight places the results in the layout that belongs
 * to the feature.
 */
import type { FreeFeature } from './freeTurns'

/**
 * Counts places from the end, so said must have the newest message last. A message of 59
 * characters is quoted; one of 60, or a missing one, gives the fallback.
 */
const quote = (said: readonly string[], place: number, fallback: string) => {
  const line = said.at(-1 - place)
  return line && line.length < 60 ? `「${line}」` : fallback
}

/** Writes what an agent thinks about the user. It quotes the user's messages, if there are any. */
export function writeInsight(feature: FreeFeature, name: string, said: readonly string[]) {
  // Both phrases stand in the middle of sentences below, so a fallback has to read as a noun
  // phrase just as a quotation does. With a single message, last is quoted and before falls back.
  const last = quote(said, 0, '那句只说了一半的话')
  const before = quote(said, 1, '你停下来想词的那一小会儿')
  if (feature === 'diary')
    return {
      headline: `${name}的日记本`,
      summary: '有些页被折了角，有些页只写了一行。我没打算给谁看，除了你偷偷翻开的这一次。',
      entries: [
        {
          date: '第一页',
          title: '灯又亮到很晚',
          mood: '心软',
          weather: '细雨',
          body: `你今天来的时候，我正把灯芯剪短。你说${last}\n\n我装作没听清，其实每个字都记下了。雨落在窗沿上，像替我把没说出口的话一下一下敲出来。`,
          privateNote: '下次要先问一句：你冷不冷。',
          themeKey: '雨夜',
        },
        {
          date: '第二页',
          title: '多泡了一盏茶',
          mood: '期待',
          weather: '',
          body: `茶凉了两回，我又热了两回。想起${before}，忽然觉得等人也不是一件坏事。`,
          privateNote: '',
          themeKey: '',
        },
        {
          date: '折了角的一页',
          title: '不打算承认的事',
          mood: '',
          weather: '晴',
          body: '我以为自己很会藏。可是你一笑，我就忘了该先说哪一句。',
          privateNote: '这一页，本来想撕掉的。',
          themeKey: '秘密',
        },
      ],
      afterword: '日记到这里还没有写完。后面几页空着，留给你下次来的时候。',
    }
  if (feature === 'conversationStory')
    return {
      headline: '灯下未寄的信',
      summary: '',
      sections: [
        {
          title: '一',
          content: `那天夜里，巷口的灯坏了一盏。${name}站在暗处，听见脚步声由远及近，停在门前。\n\n“还没睡？”来的人问。`,
        },
        {
          title: '二',
          content: `话说得很慢，像怕惊动什么。说到${last}时，两个人都停了一停。窗外的雨忽然大了，把后半句盖了过去。`,
        },
        {
          title: '三',
          content: `很久以后，${name}仍记得那一晚：记得${before}，记得茶杯边上留下的一圈水痕，也记得自己差一点就说出口的那个字。\n\n灯灭之前，谁也没有先走。`,
        },
      ],
      afterword: '',
    }
  // Reached by each feature without a branch above, so 'phoneInspection' would get this layout as
  // well as 'impression'. The remembered moments put before ahead of last, which keeps them in the
  // order they were said.
  return {
    headline: '你比自己以为的更温柔',
    summary: `起初我以为你只是路过。后来才发现，你总会在快要离开的时候，再多说一句。${last}，就是那样的一句。`,
    relationshipStage: '越来越靠近',
    sections: [
      { title: '你说话的样子', content: '你习惯先关心别人，再提自己的事。提到难过的时候，会用玩笑把它轻轻带过去。' },
      { title: '你没有说的', content: '你希望有人记得细节。不是那些大事，是你随口说过、自己都忘了的那些。' },
    ],
    rememberedMoments: [before, last, '你随口说起、自己都没在意的那一句'],
    unsaidWords: '如果有一天你不想说话，也可以来。坐着就好，灯我会留着。',
  }
}
