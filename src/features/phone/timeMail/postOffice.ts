/*
 * Reads the home data of the post office from the service's JSON and calculates what a letter
 * costs. `readTimeMailHome` fills gaps with built-in papers, stamps and limits, so the pages get a
 * complete object. `letterCosts` takes that object and the two chosen codes, and the text
 * functions turn its result into the sentences shown to the user. Everything here is a plain
 * function or constant without state.
 */
import { fieldsOf, readTruthy } from '@/core/fields'
import { type JsonObject, readInt, readObjectList, readSideList, readText } from '@/core/json'
import { requireId } from '@/core/requireId'
import { readTimeMailLetter, type TimeMailLetter } from './letter'

/** An agent that can receive letters. */
export interface TimeMailFriend {
  readonly id: string
  readonly name: string
  readonly avatarUrl: string
}

/** A letter paper or a stamp. */
export interface TimeMailItem {
  readonly code: string
  readonly name: string
  readonly description: string
  readonly energyCost: number
  /** True for a paper that the user has bought. It is free from then on. */
  readonly isOwned: boolean
}

export interface TimeMailHome {
  readonly friends: readonly TimeMailFriend[]
  readonly recentSent: readonly TimeMailLetter[]
  readonly papers: readonly TimeMailItem[]
  readonly stamps: readonly TimeMailItem[]
  readonly unreadCount: number
  readonly inboxCount: number
  readonly sentCount: number
  /** In energy, for one letter with its reply. */
  readonly postage: number
  readonly maxScheduleDays: number
}

/**
 * The id is required, since a letter is addressed with it, while a missing name is replaced by a
 * general one.
 */
const readFriend = (object: JsonObject): TimeMailFriend => {
  const of = fieldsOf(object)
  return {
    id: requireId(of('modelId')),
    name: readText(object.name, '未命名智能体'),
    avatarUrl: readText(of('avatarUrl')),
  }
}

const readItem = (object: JsonObject): TimeMailItem => ({
  code: requireId(object.code),
  name: readText(object.name),
  description: readText(object.description),
  energyCost: readInt(fieldsOf(object)('energyCost')),
  isOwned: readTruthy(object.owned),
})

/**
 * The default of 100 covers the papers with a picture; the plain ones pass 0. None is marked as
 * owned, because that is known only from the service.
 */
const paper = (code: string, name: string, description: string, energyCost = 100): TimeMailItem => ({
  code,
  name,
  description,
  energyCost,
  isOwned: false,
})
/**
 * Stamps have the same shape as papers, but no description, and they state their price each time.
 */
const stamp = (code: string, name: string, energyCost: number) => paper(code, name, '', energyCost)

/** Used if the service returns none. */
const PAPERS: readonly TimeMailItem[] = [
  paper('PLAIN_IVORY', '素白', '干净的无纹理信纸', 0),
  paper('PLAIN_BLUSH', '浅粉', '柔和的无纹理信纸', 0),
  paper('PLAIN_MIST', '薄雾', '清淡的无纹理信纸', 0),
  paper('MOON', '月下笺', '适合安静而郑重的话'),
  paper('SAKURA', '樱雾笺', '像一封春日来信'),
  paper('AURORA', '极光笺', '写下没能说出的心事'),
  paper('INK', '墨夜笺', '适合很长的夜'),
  paper('LEMON', '柠檬笺', '收下今日好心情'),
  paper('PICNIC', '野餐笺', '像草地上写完的信'),
]
/**
 * The first four are free, so a letter can be sent for the postage alone.
 */
const STAMPS: readonly TimeMailItem[] = [
  stamp('STAR', '星轨邮票', 0),
  stamp('FLOWER', '花信邮票', 0),
  stamp('WAVE', '远海邮票', 0),
  stamp('CLOCK', '时针邮票', 0),
  stamp('STRAWBERRY', '草莓邮票', 10),
  stamp('CLOUD', '云朵邮票', 10),
  stamp('TRAIN', '慢车邮票', 10),
  stamp('LUCKY', '幸运邮票', 10),
]

export function readTimeMailHome(object: JsonObject): TimeMailHome {
  const of = fieldsOf(object)
  const itemsOr = (value: unknown, builtIn: readonly TimeMailItem[]) => {
    // The built-in list replaces an empty one as a whole and is not merged: if the service names a
    // single paper, that is the only one offered.
    const items = readObjectList(value, readItem)
    return items.length > 0 ? items : builtIn
  }
  // Without values from the service, the postage is 50 and a letter can be scheduled up to 365
  // days ahead.
  return {
    friends: readObjectList(object.friends, readFriend),
    recentSent: readSideList(of('recentSent'), readTimeMailLetter),
    papers: itemsOr(object.stationeries, PAPERS),
    stamps: itemsOr(object.stamps, STAMPS),
    unreadCount: readInt(of('unreadCount')),
    inboxCount: readInt(of('inboxCount')),
    sentCount: readInt(of('sentCount')),
    postage: readInt(of('replyEnergyCost'), 50),
    maxScheduleDays: readInt(of('maxScheduleDays'), 365),
  }
}

export interface LetterCosts {
  readonly postage: number
  /** 0 if the user already owns the paper. */
  readonly paper: number
  /** Paid with every letter. */
  readonly stamp: number
  readonly total: number
}

/**
 * An unknown code adds nothing to the price. With a postage of 50, the paper MOON for 100 and the
 * stamp TRAIN for 10 the total is 160, or 60 if the paper is already owned.
 */
export function letterCosts(home: TimeMailHome, paperCode: string, stampCode: string): LetterCosts {
  const { postage } = home
  const chosen = home.papers.find(({ code }) => code === paperCode)
  const paper = chosen && !chosen.isOwned ? chosen.energyCost : 0
  const stamp = home.stamps.find(({ code }) => code === stampCode)?.energyCost ?? 0
  return { postage, paper, stamp, total: postage + paper + stamp }
}

/**
 * Free papers and stamps become `false` and are filtered out. The postage is text even if it is 0,
 * so the sentence has at least one part.
 */
const costParts = ({ postage, paper, stamp }: LetterCosts, afterStamp = '') =>
  [`邮资 ${postage}`, paper > 0 && `信纸买断 ${paper}`, stamp > 0 && `邮票 ${stamp}${afterStamp}`]
    .filter(Boolean)
    .join(' + ')

export const postageSummaryText = (costs: LetterCosts) => `${costParts(costs)} 能量`
/**
 * Marks the stamp as paid per letter, in contrast to the paper, which is bought once.
 */
export const postageBreakdownText = (costs: LetterCosts) => `${costParts(costs, '/次')} · 共 ${costs.total} 能量`
