export { startHome, startNotices, versionCheck } from './connect'
