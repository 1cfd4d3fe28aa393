export { fetchStoreProducts } from './api'
export type { StoreProduct } from './records'
