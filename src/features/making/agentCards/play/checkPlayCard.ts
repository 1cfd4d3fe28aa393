import { parseWhole } from '@/core/json'
import { countGraphemes } from '@/ui/text/graphemes'
import { type CardFault, checkCardFace, faultIn } from '../editor/cardFace'
import type { CardStat, PlayCard } from './playCard'
import { playCardTexts } from './playCardTexts'

/** Returns the first text that has occurred before. Spaces around it don't matter. */
function findRepeated(texts: readonly string[]): string | undefined {
  const known = new Set<string>()
  return texts.find((text) => known.size === known.add(text.trim()).size)
}

function checkStat({ name: typed, initial, min, max }: CardStat, earlier: readonly CardStat[]): string | undefined {
  const name = typed.trim()
  if (!name) return '每个数值都要有名字'
  if (earlier.some((other) => other.name.trim() === name)) return `数值名「${name}」重复了`
  const [start, low, high] = [parseWhole(initial), parseWhole(min), parseWhole(max)]
  if (start === undefined || low === undefined || high === undefined) return `「${name}」的初始值和范围要填整数`
  if (low >= high) return `「${name}」的下限要小于上限`
  return start < low || start > high ? `「${name}」的初始值要在 ${low}～${high} 之间` : undefined
}

function checkRounds({ limitRounds, maxRounds }: PlayCard): string | undefined {
  if (!limitRounds) return undefined
  const rounds = parseWhole(maxRounds || '0')
  if (rounds === undefined) return '回合数要填整数'
  return rounds < 5 || rounds > 100 ? '回合数要在 5～100 之间' : undefined
}

function checkGame(card: PlayCard): CardFault | undefined {
  const { stats, endings } = card
  if (stats.length < 2) return faultIn('数值', '至少要有 2 个数值')
  for (const [index, stat] of stats.entries()) {
    const fault = checkStat(stat, stats.slice(0, index))
    if (fault) return faultIn('数值', fault)
  }
  const roundsFault = checkRounds(card)
  if (roundsFault) return faultIn('回合', roundsFault)
  if (endings.length === 0) return faultIn('结局', '至少写一个结局')
  for (const { title, condition } of endings) {
    if (!title.trim()) return faultIn('结局', '每个结局都要有名字')
    if (!condition.trim()) return faultIn('结局', `结局「${title.trim()}」需要写触发条件`)
  }
  return undefined
}

/** Returns what is wrong with the card, or undefined if it can be saved. */
export function checkPlayCard(card: PlayCard): CardFault | undefined {
  const isGame = card.kind === 'GAME'
  const { sceneSection, castSection } = playCardTexts[card.kind]
  const fault = checkCardFace(card, { noAvatar: '请上传卡片头像', noName: '请填写卡片名字' })
  if (fault) return fault
  if (!card.scene.trim()) return faultIn(sceneSection.tabLabel, isGame ? '请填写游戏设定' : '请填写场景设定')
  const castFault = checkCast(card)
  if (castFault) return faultIn(castSection.tabLabel, castFault)
  if (card.openings.every(({ text }) => !text.trim())) return faultIn('开场', '至少写一条开场')
  return isGame ? checkGame(card) : undefined
}

function checkCast({ kind, cast }: PlayCard): string | undefined {
  if (kind !== 'GAME' && cast.length < 2) return '多人卡至少要有 2 位角色'
  const sketchy = cast.find(({ persona }) => countGraphemes(persona.trim()) < 10)
  if (sketchy) return `「${sketchy.name}」的人物设定至少写 10 个字`
  const repeated = findRepeated(cast.map(({ name }) => name))
  return repeated === undefined ? undefined : `角色名「${repeated}」重复了`
}
