/*
 * Turns a free Chinese description into a scene and one figure by looking for key words with
 * regular expressions. What the text names wins; what it leaves open comes from the given chance.
 * The tables are searched from the top and the first match counts, so the order of their rows
 * matters.
 */
import type { Chance } from '../chance'
import { type Portrait, pickLook } from './draw'
import type { Hair, Look } from './figures'
import type { SceneName } from './scenes'

/** The first match decides the scene. Places come before light and weather. */
const PLACES: readonly (readonly [SceneName, RegExp])[] = [
  ['study', /图书馆|书[店房架桌]|咖啡|教室|室内|沙发|窗边/],
  ['deep', /海底|水下|深海|人鱼/],
  ['space', /太空|宇宙|飞船|银河|星[际空]/],
  ['blossom', /樱|桃花|花[树海瓣]|校园|操场/],
  ['lanterns', /灯笼|庙会|古镇|宫[墙殿廷]/],
  ['snow', /雪|冬/],
  ['sea', /海|灯塔|港|码头/],
  ['dunes', /战场|沙漠|荒漠|黄沙/],
  ['forest', /森林|树林|竹林|精灵|温室|花房|植物园|花园/],
  ['rain', /雨/],
  ['city', /城市|街|霓虹|都市|高楼|赛博/],
  ['hills', /山|黄昏|夕阳|云海/],
]

/**
 * Both callers that read colors from the text pass a single captured character, so at most one row
 * fits it.
 */
const COLORS: readonly (readonly [RegExp, string])[] = [
  [/银|灰/, '#c9ccd8'],
  [/白/, '#eceff5'],
  [/金|黄/, '#d9b46a'],
  [/红/, '#a3423a'],
  [/粉/, '#e3a3b4'],
  [/蓝/, '#4b6fa8'],
  [/绿|青/, '#3f7a68'],
  [/紫/, '#6b5796'],
  [/棕|栗|褐/, '#7b4f37'],
  [/黑/, '#231d2b'],
]
/**
 * Gives undefined when nothing was captured or no color fits, which lets the callers fall back
 * with ??.
 */
const colorIn = (words = '') => COLORS.find(([name]) => name.test(words))?.[1]

/**
 * A special style stands before plain long hair: 长发马尾 matches both and becomes "tail".
 */
const HAIRS: readonly (readonly [Hair, RegExp])[] = [
  ['tail', /马尾/],
  ['bun', /丸子头|发髻|盘发/],
  ['hood', /兜帽|斗篷/],
  ['long', /长[卷直]?发/],
]
const MAN = /男|学长|少年|先生|大叔|哥哥|弟弟|爷爷|将军|王子|骑士|剑客|书生/
const WOMAN = /女|学姐|学妹|姐姐|妹妹|姑娘|公主|奶奶|娘/

function readLook(text: string, chance: Chance): Look {
  // A complete look comes first, so that each return below only has to replace what the text
  // decides.
  const some = pickLook(chance)
  if (/机器人|仿生/.test(text)) return { ...some, figure: 'robot', hairColor: '#dfe5ef', accent: '#7fe3ff' }
  // Captures the character before 猫 as the fur: 一只黑猫 gives 黑 and so #231d2b. The lookahead leaves
  // out 猫系 and 猫耳, which describe people.
  const [, fur] = /(.)猫(?![系耳])/.exec(text) ?? []
  if (fur) return { ...some, figure: 'cat', hairColor: colorIn(fur) ?? '#d98a4a' }
  const isWoman = WOMAN.test(text)
  const isShort = text.includes('短发')
  // Hair styles that suit the words for the person. Words for a woman are tested first, so they
  // win when both kinds occur; an empty list keeps the hair of the random look.
  const own: readonly Hair[] = isWoman
    ? isShort
      ? ['bob']
      : ['long', 'bob', 'tail']
    : isShort || MAN.test(text)
      ? ['short', 'messy']
      : []
  const named = HAIRS.find(([, words]) => words.test(text))?.[0]
  // Colors are read right before the hair or clothes word. In 红白和服 the leftmost match captures 红
  // and skips 白和, so the clothes become #a3423a.
  return {
    ...some,
    hair: named ?? (own.length > 0 ? chance.pick(own) : some.hair),
    hairColor: colorIn(/(.)色?[长短卷直]*发/.exec(text)?.[1]) ?? some.hairColor,
    clothes:
      colorIn(/([^，。、])色?[^，。、]{0,2}(?:衫|衣|裙|袍|甲|服|披风|斗篷|外套)/.exec(text)?.[1]) ?? some.clothes,
    hasGlasses: text.includes('眼镜'),
    ...(isWoman ? { isMan: false } : MAN.test(text) ? { isMan: true } : {}),
  }
}

/** Chooses the drawing that fits a description best: the person, hair and clothes, and the place. */
export function readDescription(description: string, chance: Chance): Portrait {
  // Cuts off the drawing style, so that its words can't be taken for a place, a color or clothes.
  const text = description.replace(/画风：.*/, '')
  const scene = PLACES.find(([, words]) => words.test(text))?.[0] ?? chance.pick(PLACES)[0]
  return { scene, looks: [readLook(text, chance)] }
}
