/*
 * Turns the context usage of a chat into what the user sees: coloured segments with their widths,
 * and texts about length, memory and price. Sections are first added up per group, and
 * `measureSegments` then turns a list of token counts into widths that fit one bar. The text
 * functions each read the usage on their own, so they can be called in any order. Nothing here
 * keeps state.
 */
import type { ContextSection, ContextUsage } from './records/contextUsage'
import { formatCostRange, formatTokenCount, nextCostText, unitPriceText } from './tokenTexts'

export interface ContextSegment {
  readonly key: string
  readonly label: string
  readonly color: string
  readonly tokens: number
}

/**
 * The order here is the order of the segments. A section key belongs in one group only, because
 * the lookup stops at the first match.
 */
const GROUPS = [
  { key: 'setting', label: '角色设定', color: '#3987e5', sections: ['setting', 'examples'] },
  { key: 'history', label: '最近对话', color: '#d95926', sections: ['history'] },
  { key: 'memory', label: '记忆', color: '#199e70', sections: ['memory'] },
  { key: 'worldbook', label: '世界书', color: '#c98500', sections: ['worldbook'] },
  { key: 'persona', label: '我的人设与约束', color: '#d55181', sections: ['persona', 'constraint'] },
  { key: 'system', label: '系统规则', color: '#9085e9', sections: ['system'] },
]

/** Sections that this version of the app doesn't know count as system rules. */
const groupKeyOf = ({ key }: ContextSection) => GROUPS.find(({ sections }) => sections.includes(key))?.key ?? 'system'

/**
 * Groups without tokens stay in the list with 0, so the result has the same length and order for
 * every usage.
 */
export const groupContextSegments = ({ sections }: ContextUsage): readonly ContextSegment[] =>
  GROUPS.map(({ key, label, color }) => ({
    key,
    label,
    color,
    tokens: sections.reduce((sum, section) => sum + (groupKeyOf(section) === key ? section.tokens : 0), 0),
  }))

const GAP = 2
const LEAST_WIDTH = 3

/** Returns the width of each segment. Small ones get a minimum width, which is taken from the widest. */
export function measureSegments(tokens: readonly number[], width: number): number[] {
  const total = tokens.reduce((sum, count) => sum + count, 0)
  // Gaps lie only between segments, so three segments lose 4 of the width.
  const room = Math.max(0, width - GAP * (tokens.length - 1))
  const shares = tokens.map((count) => (room * count) / total)
  const widths = shares.map((share) => Math.max(share, LEAST_WIDTH))
  // This is the width that the minimum added in total. With tokens 1 and 99 and a width of 102,
  // the shares are 1 and 99, the widths become 3 and 99, and 2 is added.
  const added = widths.reduce((sum, one, place) => sum + one - (shares[place] ?? 0), 0)
  // In a tie the first one is taken, so the added width is subtracted only once. In the example 99
  // shrinks to 97, and 3 + 97 + the gap of 2 fill 102 again.
  const widest = widths.indexOf(Math.max(...widths))
  // The widest keeps the minimum too, so in a very narrow bar the sum can exceed the width.
  return widths.map((one, place) => (place === widest ? Math.max(LEAST_WIDTH, one - added) : one))
}

export function summariseContextUsage(usage: ContextUsage): string {
  const { totalTokens, longMemory, contextWindowTokens: most = 0, historyRounds } = usage
  const total = `约 ${formatTokenCount(totalTokens)}`
  if (!longMemory) return `${total} token`
  return `${total}${most > 0 ? ` / ${formatTokenCount(most)}` : ''} token · 带了 ${historyRounds} 轮历史`
}

function explainMemory(usage: ContextUsage): string {
  const { roundsLimited, historyComplete, historyRounds: sent, longMemoryRounds, historyRoundsLimit } = usage
  const limit = roundsLimited ? `长记忆：限制最近 ${longMemoryRounds ?? historyRoundsLimit} 轮` : '长记忆：不限轮数'
  // This goes before the other texts, because nothing was left out even if a limit is set.
  if (historyComplete) return `${limit}，目前全部聊天记录（${sent} 轮）都带上了。`
  return roundsLimited
    ? `${limit}，实际带了 ${sent} 轮（更早的不再发给模型）。`
    : `${limit}，带了最近 ${sent} 轮，更早的超出模型上下文上限、放不下了。`
}

export function explainContextUsage(usage: ContextUsage): string {
  const { longMemory, roundsLimited, tokenBilled } = usage
  const billing = tokenBilled
    ? '现在按量计费：上下文越长，每条消耗越多。'
    : '现在按条计费，长度不影响价格；不过上下文越长，模型越容易抓不住重点。'
  // The hint suggests limiting the rounds, so it is left out if they are limited already.
  const hint = longMemory && !roundsLimited ? '接近上限觉得贵，可以在下方打开「限制轮数」。' : ''
  return `每次回复都会把这些内容一起发给模型。${longMemory ? explainMemory(usage) : ''}${billing}${hint}`
}

interface CostForecast {
  readonly title: string
  readonly detail?: string
}

/** Describes what the next reply will cost if it is billed by tokens. */
export function forecastCost(usage: ContextUsage): CostForecast {
  if (usage.modelUnsupported)
    return {
      title: '当前模型不支持按 token 计费',
      detail: '作者要求按 token 计费，请在下方换一个标着「按量」的模型。',
    }
  const cost = nextCostText(usage)
  if (cost === undefined) return { title: '按量计费' }
  const title = usage.costWaived ? '下一条由畅聊卡/限免覆盖，不扣能量' : `下一条大约 ${cost} 能量`
  const { estimatedInputTokens: input, estimatedOutputTokensMin: least, estimatedOutputTokensMax: most } = usage
  // An estimate of 0 still counts. Only a missing one drops the detail.
  if (input === undefined || least === undefined || most === undefined) return { title }
  const { floorApplied, minCostPerReply } = usage
  const floor =
    floorApplied && minCostPerReply !== undefined
      ? `按 token 算不到普通价，每条至少按普通价 ${minCostPerReply} 能量扣；`
      : ''
  const tokens = `输入约 ${formatTokenCount(input)} + 回复约 ${formatCostRange(least, most)} token`
  return {
    title,
    detail: `${tokens}，按 ${unitPriceText(usage) ?? '当前单价'} 估算；${floor}回复长度按 TA 最近几条估，实际以扣费为准。`,
  }
}
