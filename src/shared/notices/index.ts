export { dialHotline } from './dialHotline'
export { checkStreamRestriction, handleSafetyEvent } from './noticeSheets'
export { isRestrictionError } from './restrictionError'
