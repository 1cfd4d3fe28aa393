export { checkStreamRestriction, handleSafetyEvent } from './noticeSheets'
export { isRestrictionError } from './restrictionError'
