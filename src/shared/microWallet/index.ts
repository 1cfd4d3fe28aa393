import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { getMicroWallet, type MicroWalletSummary } from './api'

export { type MicroWalletSummary, readMicroWallet } from './api'

/**
 * The user's virtual coins. Whatever spends or earns some calls `refresh()` afterwards; `set` takes a wallet that came
 * with another answer.
 */
export const microWallet = perUser(() => asyncHolder<MicroWalletSummary>(getMicroWallet))
