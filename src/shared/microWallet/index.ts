import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { getMicroWallet, type MicroWalletSummary } from './api'

export { type MicroWalletSummary, readMicroWallet } from './api'

/**
 * The user's virtual coins. Call `refresh()` when they may have changed, or `set` if an answer contains the new wallet.
 */
export const microWallet = perUser(() => asyncHolder<MicroWalletSummary>(getMicroWallet))
