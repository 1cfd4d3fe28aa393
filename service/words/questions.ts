/** What asks nothing: "什么都没说", "说不上来为什么", "也没发生什么大事". */
const NO_QUESTION =
  /(?:什么|啥|谁|哪|怎么|多少)[^，。！？?]{0,6}(?:[都也]|还没|不知道)|不怎么|(?:问|没有?|不知道|说不[^，。]{1,2})(?!说过|告诉)[^，。！？?]{0,8}(?:什么|啥|谁|哪|怎么|几|多)[^，。！？?]*/g

/** People often leave out the sign: a word that asks, or a choice, is enough. */
const QUESTION = new RegExp(
  [
    /[?？][\s～~]*$|[吗么][。～~\s]*$|^你?猜/,
    /什么|啥|怎么|干嘛|哪|谁|多[少高远大久深长]|[期周拜第]几/,
    /(?:^|[^好十这那过们了])几[点个口岁次年号月只][^，。]{0,3}$|几点[^，。]{1,6}好$/,
    /(.)不\1|有没有|.的还是|(?:喜欢|想|要|选|爱|养|是).{1,6}还是/,
    // "躺着呢" tells something
    /(?<!着|[在还玩才].{0,8})呢[。～~\s]*$|(?:如果|要是|万一).*呢$/,
  ]
    .map(({ source }) => source)
    .join('|'),
)

/** By its form, not its sense: also "你想吃什么我给你做". */
export const isQuestion = (text: string): boolean =>
  /[?？]\s*$/.test(text) || QUESTION.test(text.replace(NO_QUESTION, ' '))
