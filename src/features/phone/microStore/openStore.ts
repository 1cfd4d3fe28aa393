/*
 * Connects the store's logic to its user interface: createMicroStore gets a set of functions that
 * open sheets and dialogs, and their promises carry the user's answer back. Most sheets are
 * imported at the moment they are asked for. Once the store exists, its home is loaded, its orders
 * are cleared up and the request that opened it, if there is one, is performed.
 */
import { onAppLifecycle } from '@/core/appLife'
import { type Page, router } from '@/core/router'
import { showCoinsShortDialog, showInsufficientCoinsSheet } from '@/shared/coinShortage'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { loadOrTell } from '@/ui/feedback'
import { showConfirmSheet } from '@/ui/sheets'
import { createMicroStore } from './microStore'
import type { MicroProductActionRequest } from './records/product'
import look from './storeLook.module.css'

const loadSheets = () => loadOrTell(() => import('./checkout/sheets'))

/** Creates the store with its dialogs. Their code is loaded when they are first opened. */
export function openStore(page: Page, request?: MicroProductActionRequest) {
  const store = createMicroStore(page, {
    // If the sheet's code can't be loaded, the result is undefined, the same as an answer that
    // holds no choice.
    askCheckout: async (offer) => (await loadSheets())?.askCheckout(offer),
    askPayment: async (offer) => (await loadSheets())?.askPayment(offer),
    async showOrder(order) {
      const sheet = await loadOrTell(() => import('./orders/OrderDetailSheet'))
      // A sheet that didn't load counts as false, so it never starts another payment.
      return (await sheet?.showOrder(order)) ?? false
    },
    peekAt: async (product) => (await loadOrTell(() => import('./product/QuickView')))?.peekAt(product),
    // The class comes after the spread, so it wins over a className in the question.
    confirm: (question) => showConfirmSheet({ ...question, className: look.store }),
    // In the user's shop, undefined ends the editing loop without saving or forgetting the kept
    // form.
    askProduct: async (offer) => (await loadOrTell(() => import('./myShop/ProductFormSheet')))?.askProduct(offer),
    askProfile: async (profile) => (await loadOrTell(() => import('./myShop/ShopProfileSheet')))?.askProfile(profile),
    showSales: async (sales) => (await loadOrTell(() => import('./myShop/SalesSheet')))?.showSales(sales),
    showCopperShort: (message) => showInsufficientCoinsSheet(page, message),
    showCoinsShort: showCoinsShortDialog,
    showEnergyShort: showEnergyShortageDialog,
    openChat: (agentId) => router.push('/dezIVChat', { model_id: agentId }),
  })
  // prices and stock may have changed while the app was in the background
  page.onClose(onAppLifecycle((life) => life === 'resumed' && void store.home.renewQuietly()))
  // None of these three calls is awaited, so the caller gets the store while they may still be
  // running.
  void store.home.ensure()
  void store.orders.clearUp()
  void store.perform(request)
  return store
}
