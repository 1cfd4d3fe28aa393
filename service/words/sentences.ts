/** Splits a text into sentences. They keep their punctuation. */
export const sentencesOf = (text: string): readonly string[] => text.match(/[^。！？!?\n]+[。！？!?]*/g) ?? []

/** Question words that ask nothing, as in "也没什么大事" and "谁都不在". */
const NO_QUESTION = /(不是|没有?|不怎么)(什么|啥|谁|怎么)|(什么|啥|谁|哪[里儿]?|怎么)[都也]/g

/** People often leave out the question mark, so a question word is enough. */
export const isQuestion = (text: string): boolean =>
  /[?？][\s～~]*$|[吗么没][。～~\s]*$|没有[。\s]*$|(?<![在还着才].{0,6})呢[。～~\s]*$/.test(text) ||
  /什么|啥|干嘛|怎么|谁|哪|几[个点岁号次]|多[少大久]|有没有|还是|(.)不\1/.test(text.replace(NO_QUESTION, ''))

/** "我们" means the user and the agent, unless it belongs to a group of others, as in "我们公司". */
const SIDES = /我们(?!公司|单位|学校|老师|老板|同事|班|家)|[我你]/g
const OTHER_SIDE: Readonly<Record<string, string>> = { 我: '你', 你: '我' }

/** Swaps "我" and "你", so that the other one of the two can say the text. */
export const swapSides = (text: string): string => text.replace(SIDES, (side) => OTHER_SIDE[side] ?? side)

/** Removes actions in brackets, as in "（笑了一下）你来了。" */
export const dropActs = (text: string): string => text.replace(/（[^）]*）/g, '')

/** "你好，我是阿南" introduces somebody. "你好，我是新来的" and "你好，我是第一次来" contain no name. */
const INTRODUCTION =
  /^(你好[^我]{0,3})我是(?!第|来|刚|新[来人手]|[男女]生|.?学生)([^\s，。！？的]{2,4})(?=[，。！～\s]|$)/

/** Simplifies a message: "您" becomes "你", and "你好，我是阿南" becomes "你好，我叫阿南". */
export const plain = (text: string): string => text.replaceAll('您', '你').replace(INTRODUCTION, '$1我叫$2')

/** Returns how the user wants to be called, if a simplified message says it. */
export const readName = (words: string): string | undefined =>
  /我(?:叫|的名字[是叫])(?!什么|啥|谁|你|他|她|了|外卖|车)([^\s，。！？,.!?]{1,8})/.exec(words)?.[1] ??
  /叫我(?![起醒来去])([^\s，。！？,.!?]{1,6}?)(?:就好|就行|吧)/.exec(words)?.[1]
