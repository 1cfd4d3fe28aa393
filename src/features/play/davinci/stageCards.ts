/*
 * Writes the cards that explain a match step by step. describeMove first gathers the facts of one
 * log entry, such as who acts, which tile is meant and where it lies; the functions in `cards`
 * then put these facts into words and choose colour and icon. Nothing here keeps state or changes
 * the board. The caller picks the card for each step and must pass the board that is visible at
 * that moment, or the positions in the text won't fit.
 */
import type { IconName } from '@/ui/Icon'
import type { DavinciAction, DavinciMatch, DavinciTile } from './davinciMatch'
import { findTile } from './stagedBoard'

export const TEAL = '#5cd6c3'
export const AMBER = '#e6c06e'
export const RED = '#ff685e'
export const GREY = '#aeb7b5'

/** Describes a move, between the two hands. */
export interface StageCard {
  readonly id: string
  readonly title: string
  readonly headline: string
  readonly detail: string
  readonly accent: string
  readonly icon: IconName
  readonly tile?: DavinciTile
  /** The user may see the tile's number. */
  readonly showFace?: boolean
  /** The guessed number. */
  readonly number?: number
}

/**
 * Returns the words for a move. Positions refer to `board`, which the user sees. `match` may already contain later
 * draws, which move the tiles.
 */
export function describeMove(
  match: DavinciMatch,
  board: DavinciMatch,
  { actorType, tileId, guessedNumber }: DavinciAction,
) {
  const isUsers = actorType === 'USER'
  const tile = findTile(match, tileId)
  // The user's hand is searched first. A tile that isn't there is taken as the agent's, so an
  // unknown tile is called "对方的一张密码牌".
  const own = board.userHand.findIndex(({ id }) => id === tileId)
  // findIndex gives -1 for a missing tile, and adding 1 turns this into 0, which the texts below
  // treat as "no position". The third tile has index 2 and position 3.
  const position = (own < 0 ? board.agentHand.findIndex(({ id }) => id === tileId) : own) + 1
  const owner = own < 0 ? '对方的' : '你的'
  return {
    isUsers,
    isAgents: actorType === 'AGENT',
    actor: isUsers ? '你' : actorType === 'AGENT' ? match.agentName : '系统',
    tile,
    color: nameColor(tile),
    /** 0 if the tile is in neither hand */
    position,
    target: owner + (position ? `第 ${position} 张牌` : '一张密码牌'),
    number: guessedNumber ?? tile?.number ?? '?',
  }
}

export type Described = ReturnType<typeof describeMove>

const nameColor = (tile: DavinciTile | undefined) => (tile ? (tile.isWhite ? '白色' : '黑色') : '未知色')

/**
 * The id is missing from these words, so the caller has to add one to get a whole StageCard.
 */
type CardWords = Omit<StageCard, 'id'>

export const cards = {
  // Stands for the agent's draw as well as for its thinking. The tile is only passed on for a
  // draw, and showFace stays unset, so the card doesn't allow its number to be seen.
  observe: ({ tile, color, position }: Described, agentName: string, isDraw: boolean): CardWords => ({
    title: '对方行动',
    headline: `${agentName} 正在观察牌序…`,
    detail:
      isDraw && tile && position
        ? `摸到一张${color}牌，将按顺序放入对方牌列第 ${position} 位`
        : 'TA 正在读取颜色、位置和已经公开的数字',
    accent: TEAL,
    icon: 'visibility',
    tile: isDraw ? tile : undefined,
  }),

  // The user may see the number of a tile that they draw, but not of one that the agent draws.
  draw: ({ actor, isUsers, tile, color, position }: Described): CardWords => ({
    title: '摸牌',
    headline: `${actor}正在摸取新牌`,
    detail: tile && position ? `抽到一张${color}牌，准备放入牌列第 ${position} 位` : '正在根据数字大小确定它的位置',
    accent: AMBER,
    icon: 'style',
    tile,
    showFace: isUsers,
  }),

  placed: ({ actor, isUsers, tile, position }: Described): CardWords => ({
    title: '落位完成',
    headline: position ? `${actor}的新牌已放入第 ${position} 位` : `${actor}的新牌已经归位`,
    detail: '位置已经固定，左右相邻的牌会成为下一次推理的重要线索',
    accent: AMBER,
    icon: 'low_priority',
    tile,
    showFace: isUsers,
  }),

  // showFace is the reverse of the draw: if the agent is choosing, the target is a tile of the
  // user, who knows its number anyway. If the user is choosing, the number must stay hidden.
  target: ({ actor, isAgents, tile, color, target }: Described): CardWords => ({
    title: '锁定目标',
    headline: `${actor}选中了${target}`,
    detail: tile ? `目标是一张${color}牌，下一步将报出猜测数字` : '正在结合牌序缩小数字范围',
    accent: AMBER,
    icon: 'my_location',
    tile,
    showFace: isAgents,
  }),

  // `guessed` is passed on as `number`, apart from the tile, so the card can carry the guess while
  // the tile's face stays closed.
  guess: ({ actor, isAgents, tile, target }: Described, guessed: number | undefined): CardWords => ({
    title: '正式报数',
    headline: `${actor}猜这张牌是 ${guessed ?? '?'}`,
    detail: `${target} · 正在等待翻牌核验`,
    accent: TEAL,
    icon: 'campaign',
    tile,
    showFace: isAgents,
    number: guessed,
  }),

  // The face of the agent's tile stays closed even after a right guess, because the reveal card
  // that follows opens it.
  result: ({ isAgents, tile }: Described, guessed: number | undefined, isRight: boolean): CardWords => ({
    title: isRight ? '判断命中' : '判断落空',
    headline: isRight ? `猜中了：这张牌就是 ${guessed ?? '?'}` : `猜错了：这张牌不是 ${guessed ?? '?'}`,
    detail: isRight ? '目标牌将在下一步正式翻开' : '猜错方本轮摸到的新牌将被公开，行动权也会交换',
    accent: isRight ? TEAL : RED,
    icon: isRight ? 'check_circle' : 'cancel',
    tile,
    showFace: isAgents,
    number: guessed,
  }),

  // The tile is copied with the number from the headline, so that both agree even if the tile
  // itself came without one. The placeholder "?" isn't a number and becomes undefined.
  reveal: ({ tile, color, position, target, number }: Described, isPenalty: boolean): CardWords => ({
    title: isPenalty ? '猜错惩罚' : '翻牌核验',
    headline: `${isPenalty ? '惩罚翻牌' : '翻牌确认'}：${color} ${number}`,
    detail: position ? `${target}现在对双方公开` : '这张密码牌现在对双方公开',
    accent: isPenalty ? RED : AMBER,
    icon: isPenalty ? 'warning' : 'visibility',
    tile: tile && { ...tile, number: typeof number === 'number' ? number : undefined },
    showFace: true,
  }),

  stand: ({ actor, isUsers }: Described): CardWords => ({
    title: '结束追击',
    headline: `${actor}选择收手`,
    detail: `${isUsers ? '你' : 'TA'}保住了本轮摸到的暗牌，行动权即将交换`,
    accent: TEAL,
    icon: 'shield',
  }),

  // An empty content also gets the standard words, which is why this uses || and not ??.
  finish: (content: string): CardWords => ({
    title: '密局终了',
    headline: content || '全部密码已经揭晓',
    detail: '正在整理最终牌面和本局结果',
    accent: AMBER,
    icon: 'lock_open',
  }),

  update: (content: string): CardWords => ({
    title: '牌局变化',
    headline: content || '牌面发生了变化',
    detail: '请留意双方牌列的最新状态',
    accent: GREY,
    icon: 'info',
  }),

  deal: (isAgentFirst: boolean): CardWords => ({
    title: isAgentFirst ? '对方先手' : '初始牌已发放',
    headline: isAgentFirst ? '初始牌已发放，先观察这一轮' : '先看清双方的颜色与牌序',
    detail: isAgentFirst
      ? '对方会先摸牌、锁定目标并报出猜测；每一步都会停留展示。'
      : '数字从左到右递增；对方暗牌只显示颜色，所有推理都从位置开始。',
    accent: TEAL,
    icon: 'style',
  }),

  // Ends the opening. `draw` is the user's own draw; without it, or without a position, general
  // words take its place.
  ready: (draw: Described | undefined, isAgentFirst: boolean): CardWords => {
    // Both lists must keep the same order, since they are taken apart by position. If the user
    // begins and has drawn a white 7 for position 3, the headline is "你摸到 白色 7", and the detail
    // names position 3 and then warns that a wrong guess reveals the tile.
    const [title, noTile, after, noPlace] = isAgentFirst
      ? ['轮到你了', '对方的先手回合已经结束', '确认牌序后再开始猜牌。', '看清当前牌面后，再开始选择对方的暗牌。']
      : ['你的本轮摸牌', '新牌已经放入你的牌列', '猜错时，这张新牌会被公开。', '看清自己的新牌后，再开始选择对方暗牌。']
    return {
      title,
      headline: draw?.tile ? `你摸到 ${draw.color} ${draw.tile.number ?? '?'}` : noTile,
      detail: draw?.position
        ? `${isAgentFirst ? '新牌已' : '它已经'}放入你的第 ${draw.position} 位。${after}`
        : noPlace,
      accent: AMBER,
      icon: 'visibility',
      tile: draw?.tile,
      showFace: true,
    }
  },
}
