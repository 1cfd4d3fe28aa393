export { RestoredNotice } from './RestoredNotice'
export { createRestoredWork, type RestoredWork } from './restoredWork'
