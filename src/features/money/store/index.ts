export { fetchStoreProducts, fetchStoreWallet } from './api'
export type { StoreProduct } from './records'
