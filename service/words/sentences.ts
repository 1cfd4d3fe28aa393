/** With their signs. */
export const sentencesOf = (text: string): readonly string[] => text.match(/[^。！？!?\n]+[。！？!?]*/g) ?? []

/** People often leave out the sign: a word that asks is enough. */
export const isQuestion = (text: string): boolean =>
  /[?？][\s～~]*$|你呢|[吗么没][。～~\s]*$|没有[。\s]*$/.test(text) ||
  /什么|啥|干嘛|怎么|谁|哪|几[个点岁号次]|多[少大久]|有没有|还是|(.)不\1/.test(text)

/** As the other one of the two would say it. */
export const swapSides = (text: string): string => text.replace(/[我你]/g, (side) => (side === '我' ? '你' : '我'))

/** Without what somebody does while they speak: "（笑了一下）你来了。" */
export const dropActs = (text: string): string => text.replace(/（[^）]*）/g, '')

const NAMES = [
  /我(?:叫|的名字[是叫])(?!什么|啥|谁|你|他|她)([^\s，。！？,.!?]{1,8})/,
  /叫我(?![起醒来去])([^\s，。！？,.!?]{1,6}?)(?:就好|就行|吧)/,
  // "你好，我是新来的" says no name
  /^[你您]好[^我]{0,3}我是([^\s，。！？,.!?的]{2,4})(?:[，。！～\s]|$)/,
]

/** How somebody wants to be called, if this says it. */
export const readName = (words: string): string | undefined => NAMES.flatMap((sign) => sign.exec(words)?.[1] ?? [])[0]
