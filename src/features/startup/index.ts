export { startHome, startNotices, versionCheck } from './connect'
export { followSharedLaunches } from './sharedLaunch'
