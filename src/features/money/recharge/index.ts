import { openOrders } from './openOrders'

/** Call this when the app starts: it tells the user about payments that were confirmed while the app was closed. */
export const tellLatePayments = (): Promise<void> => openOrders.ready()
