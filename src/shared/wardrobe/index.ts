export { takeOff, wardrobeRequests } from './api'
export { type Catalogue, type Decoration, isUsable, readDecoration } from './records'
export { confirmPurchase, WareList } from './WareList'
export { createWardrobe, REMOVING } from './wardrobe'
