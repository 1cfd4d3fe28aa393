export { takeOff, wardrobeRequests } from './api'
export { type Catalogue, type Decoration, readDecoration } from './records'
export { createWardrobe, REMOVING, type Wardrobe } from './wardrobe'
