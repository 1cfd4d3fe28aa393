/*
 * Holds the tutorial's wording as typed data, apart from the markup that shows it. Small builder
 * functions tag each piece of text with its kind or gather label and value rows into an example,
 * and guideSections arranges the results in reading order.
 */
import type { IconName } from '@/ui/Icon'

/**
 * The kind decides which field exists: text for four of them, pairs for example. Code has to check
 * kind before it reads either.
 */
export type GuideBlock =
  | { readonly kind: 'paragraph' | 'heading' | 'tip' | 'warning'; readonly text: string }
  | { readonly kind: 'example'; readonly pairs: readonly (readonly [key: string, value: string])[] }

export interface GuideSection {
  readonly icon: IconName
  readonly title: string
  readonly subtitle: string
  readonly blocks: readonly GuideBlock[]
}

/**
 * Takes the kind first and the text second, so each builder below is this function with its kind
 * already filled in.
 */
const say = (kind: 'paragraph' | 'heading' | 'tip' | 'warning') => (text: string) => ({ kind, text }) as const
const paragraph = say('paragraph')
const heading = say('heading')
const tip = say('tip')
const warning = say('warning')
/**
 * Each argument is one row, kept in the order given. The const assertion keeps kind as the literal
 * 'example'; widened to string, the result would no longer fit GuideBlock.
 */
const example = (...pairs: (readonly [string, string])[]) => ({ kind: 'example', pairs }) as const

/**
 * Titles are used as React keys by the page, so they must differ, and so must the labels within
 * one example. Double asterisks mark bold words in paragraphs only. Patterns with backslashes need
 * String.raw: in an ordinary string \s would turn into a plain s and the example shown and copied
 * would be wrong.
 */
export const guideSections: readonly GuideSection[] = [
  {
    icon: 'bolt',
    title: '指令',
    subtitle: '聊天框上方的快捷按钮，点一下让角色做一件固定的事',
    blocks: [
      paragraph(
        '比如你不想每次都打「用一句话总结我们刚才聊了什么」，就把这句话存成一条叫「小结」的指令。以后点一下按钮就行。',
      ),
      paragraph('指令的内容是**写给角色看的**，不是写给用户看的。所以要用「你」称呼角色，直接下达要求。'),
      heading('例子一：回顾'),
      example(
        ['名称', '小结'],
        ['说明', '回顾刚才的对话'],
        ['指令内容', '用三句话回顾我们刚才聊到的事，按时间顺序说，不要加评论。'],
      ),
      heading('例子二：换个角度'),
      example(
        ['名称', '她在想什么'],
        ['说明', '看看角色的内心活动'],
        [
          '指令内容',
          '停下当前对话，用第一人称写一段你此刻的内心独白，一百字以内，不要说给我听，就当是你自己的心里话。',
        ],
      ),
      tip('每条指令固定消耗 2 能量，作者不能改。指令的结果也不计入对话记忆——角色下一句不会接着指令的内容说。'),
    ],
  },
  {
    icon: 'palette',
    title: '美化',
    subtitle: '让角色输出带样式的面板，而不是一整段大白话',
    blocks: [
      paragraph('美化不是一个单独的开关，而是**在角色设定里教它用 HTML 输出**。你写清楚要什么样子，它就会照着排。'),
      heading('第一步：在角色设定里加一段'),
      example([
        '加在设定末尾',
        `每次回复的开头，先输出一个状态条，格式固定如下：
<div style="background:#2a2340;padding:8px;border-radius:8px;color:#ddd">
  📍地点：xxx ｜ ⏰时间：xxx ｜ 💗心情：xxx
</div>
然后空一行，再正常回复。`,
      ]),
      paragraph('就这样。不需要在别的地方开什么开关——角色输出 HTML，聊天页会自动渲染成面板。'),
      tip('先从简单的开始：一个 div、一点背景色和圆角就很好看了。一上来写复杂表格，模型容易写错标签，反而排不出来。'),
      warning(
        '样式类的东西模型偶尔会漏。如果发现有几条没排出来，在设定里把「每次回复都必须」这句写得更重一点通常就好了。',
      ),
    ],
  },
  {
    icon: 'find_replace',
    title: '正则',
    subtitle: '在消息显示出来之前，按规则替换或删掉一部分内容',
    blocks: [
      paragraph('正则**只改显示效果，不改模型真正看到的内容**。你删掉的部分，角色自己还是记得的。'),
      paragraph('三个最常用的场景：'),
      heading('用途一：藏起不想看到的内容'),
      paragraph('有些角色会输出思考过程或内部状态，你不想看到：'),
      example(
        ['查找', String.raw`<内部>[\s\S]*?</内部>`],
        ['替换为', '（留空）'],
        ['说明', String.raw`把 <内部>…</内部> 整段删掉。[\s\S]*? 的意思是「中间不管有什么，尽量少地匹配」`],
      ),
      heading('用途二：把标记换成好看的样子'),
      example(
        ['查找', String.raw`好感\+(\d+)`],
        ['替换为', '❤️ +{{1}}'],
        ['说明', '「好感+3」会显示成「❤️ +3」。括号圈住的部分用 {{1}} 取回来，第二个括号就是 {{2}}'],
      ),
      heading('用途三：统一称呼'),
      example(['查找', '主人'], ['替换为', '你'], ['说明', '角色老爱说「主人」，看着别扭就换掉']),
      heading('替换里能用什么'),
      example(
        ['{{1}} {{2}}', '取第 1、第 2 个括号匹配到的内容'],
        ['{{match}}', '取整段匹配到的内容'],
        ['（留空）', '直接删掉匹配到的内容'],
      ),
      tip('「作用对象」记得选对：大部分规则只该作用于角色的消息，选上「用户消息」的话你自己打的字也会被改。'),
      warning('规则写错了不会报错，只是不生效。建好之后发条消息试一下，比对着规则空想快得多。'),
    ],
  },
]
