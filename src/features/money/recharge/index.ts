import { openOrders } from './openOrders'

/** At a start: what was paid while the app was closed is told, wherever its user is by now. */
export const tellLatePayments = (): Promise<void> => openOrders.ready()
