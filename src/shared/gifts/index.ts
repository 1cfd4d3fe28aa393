export { type CoinGift, fetchGiftCatalogue, fetchGiftFeed, sendCoinGift } from './api'
export { type GiftEvent, type GiftItem, type GiftSendResult, type PendingGift, readGiftEvent } from './records'
