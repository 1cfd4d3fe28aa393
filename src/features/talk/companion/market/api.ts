import { apiGet, apiPost, apiPut, encodePathSegment, raisingCall } from '@/core/api'
import type { ListPage } from '@/core/pagedHolder'
import { type DisplayRule, displayRuleToJson } from '@/shared/displayRules'
import { setSurely } from '@/shared/outbox'
import { type MarketCommand, parseMarketCommand, parseMarketCommands } from './marketCommand'

export type MarketTab = 'square' | 'owned' | 'mine'

export interface MarketQuery {
  readonly tab: MarketTab
  readonly sort: 'new' | 'hot'
  readonly keyword: string
}

const PAGE_SIZE = 20
const MARKET = '/agent-command/market'
const pathOf = (id: string, action?: string) => [MARKET, encodePathSegment(id), action].filter(Boolean).join('/')

/** Pages count from 0 here and from 1 in the service. */
export async function fetchMarketPage(
  page: number,
  { tab, sort, keyword }: MarketQuery,
): Promise<ListPage<MarketCommand>> {
  const place = { page: page + 1, page_size: PAGE_SIZE }
  const call = {
    square: () =>
      raisingCall('指令广场加载失败', apiGet(MARKET, { query: { sort, keyword: keyword || undefined, ...place } })),
    owned: () => raisingCall('已获取列表加载失败', apiGet(`${MARKET}/owned`, { query: place })),
    mine: () => raisingCall('我的发布加载失败', apiGet(`${MARKET}/mine`, { query: place })),
  }[tab]
  const items = parseMarketCommands(await call())
  return { items, hasMore: items.length >= PAGE_SIZE }
}

/** Costs the command's price, unless the user already has it. Returns the command with its full prompt. */
export const acquireMarketCommand = async (id: string): Promise<MarketCommand> =>
  parseMarketCommand(await raisingCall('获取失败', apiPost(pathOf(id, 'acquire'))))

export interface CommandForm {
  readonly title: string
  readonly description: string
  readonly commandName: string
  readonly commandDesc: string
  readonly commandPrompt: string
  readonly displayRules: readonly DisplayRule[]
  readonly price: number
}

const writeForm = ({ displayRules, ...form }: CommandForm) => ({
  title: form.title.trim(),
  description: form.description.trim(),
  command_name: form.commandName.trim(),
  command_desc: form.commandDesc.trim(),
  command_prompt: form.commandPrompt.trim(),
  // other clients expect the rules as JSON text
  display_regex: displayRules.length > 0 ? JSON.stringify(displayRules.map(displayRuleToJson)) : null,
  price: form.price,
})

/** Returns the id of the new command. */
export const publishMarketCommand = async (form: CommandForm): Promise<string> =>
  parseMarketCommand(await raisingCall('发布失败', apiPost(MARKET, { body: writeForm(form) }))).id

export async function updateMarketCommand(id: string, form: CommandForm): Promise<void> {
  await setSurely(() => raisingCall('保存失败', apiPut(pathOf(id), { body: writeForm(form) })))
}

export async function setCommandListed(id: string, isListed: boolean): Promise<void> {
  const [action, fallback] = isListed ? ['relist', '上架失败'] : ['unpublish', '下架失败']
  await setSurely(() => raisingCall(fallback, apiPut(pathOf(id, action))))
}
