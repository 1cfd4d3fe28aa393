export { fetchGiftCatalogue, fetchGiftFeed, sendCoinGift } from './api'
export { type GiftEvent, type GiftItem, type PendingGift, readGiftEvent } from './records'
