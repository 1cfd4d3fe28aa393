/*
 * Reads a transaction of the coin wallet and picks an icon for it. The businessType stays a free
 * string, so a type without an icon of its own is still readable and displayable.
 */
import { fieldsOf } from '@/core/fields'
import { type JsonObject, readInt, readRawText, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { IconName } from '@/ui/Icon'

/** A transaction in virtual coins. */
export interface MicroWalletEntry {
  readonly id: string
  /** Negative if the user has spent coins. */
  readonly changeAmount: number
  readonly balanceAfter: number
  readonly businessType: string
  readonly description: string
  readonly createTime: Date | undefined
}

/**
 * Needs an id, but a missing description gets a general text, so the entry isn't left without
 * words.
 */
export function readWalletEntry(item: JsonObject): MicroWalletEntry {
  const of = fieldsOf(item)
  return {
    id: requireId(item.id),
    changeAmount: readInt(of('changeAmount')),
    balanceAfter: readInt(of('balanceAfter')),
    businessType: readRawText(of('businessType')),
    description: readRawText(item.description, '微聊虚拟币变动'),
    createTime: readTime(of('createTime')),
  }
}

const ICONS: Readonly<Record<string, IconName>> = {
  AGENT_TRANSFER: 'favorite_border',
  USER_TRANSFER: 'swap_horiz',
  USER_TRANSFER_REFUND: 'swap_horiz',
  STORE_PURCHASE: 'shopping_bag_outlined',
  STORE_SALE: 'sell_outlined',
  STORE_ENTRY: 'storefront',
}

/**
 * Ignores the case of the type. An empty or unknown one misses the table and gets "toll".
 */
export const walletEntryIcon = ({ businessType }: MicroWalletEntry): IconName =>
  ICONS[businessType.toUpperCase()] ?? 'toll'
