/*
 * Chooses the icon of a ledger entry from its business type. The table is grouped by icon and
 * flattened once, when the module loads, into a map that ledgerTypeIcon queries.
 */
import type { IconName } from '@/ui/Icon'

/**
 * Types must be written in upper case, because the lookup converts its argument: 'chat_reply'
 * finds 'CHAT_REPLY'. A type listed twice would get the icon of the later row.
 */
const ICONS: readonly (readonly [icon: IconName, ...types: string[]])[] = [
  ['chat_bubble_outline', 'CHAT_REPLY', 'PHONE_CHAT_REPLY'],
  ['forum', 'SIM_CHAT', 'SIM_GROUP_CHAT', 'SIM_SMS'],
  ['sports_esports', 'SIM_GOMOKU_CHAT', 'SIM_GOMOKU_ASSIST', 'GAME_WUZI'],
  ['shopping_bag_outlined', 'SIM_STORE_REPLY', 'STORE_PURCHASE'],
  ['storefront', 'MICRO_SELLER_ENTRY'],
  ['auto_stories', 'STORY_TURN_RESERVE', 'STORY_TURN_REFUND'],
  ['image', 'IMAGE_TASK_RESERVE', 'IMAGE_TASK_REFUND'],
  ['phone_iphone', 'PHONE_SNAPSHOT', 'PHONE_SNAPSHOT_RESERVE', 'PHONE_SNAPSHOT_REFUND'],
  ['psychology', 'INSIGHT_TASK_RESERVE', 'INSIGHT_TASK_REFUND'],
  ['auto_awesome', 'CHAT_GENERATION'],
  ['edit_note', 'AGENT_CARD_DRAFT'],
  ['event_available', 'DAILY_SIGN'],
  ['people_alt', 'INVITE_REWARD'],
  ['emoji_events', 'LOTTERY_REWARD'],
  ['currency_exchange', 'ENERGY_EXCHANGE'],
  ['paid', 'COPPER_RECHARGE'],
  ['card_giftcard', 'GIFT_ENERGY', 'GIFT_COIN'],
  ['redeem', 'GIFT_AUTHOR_SHARE'],
]
const byType = new Map(ICONS.flatMap(([icon, ...types]) => types.map((type) => [type, icon] as const)))

/**
 * A type that isn't in the table gets the receipt icon.
 */
export const ledgerTypeIcon = (businessType: string): IconName =>
  byType.get(businessType.toUpperCase()) ?? 'receipt_long_outlined'
