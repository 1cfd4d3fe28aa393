export { dialHotline } from './dialHotline'
export { isRestrictionError } from './restrictionError'
export { checkStreamRestriction, handleSafetyEvent } from './warningSheets'
