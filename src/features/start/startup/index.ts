export { startHome, startNotices } from './connect'
export { followSharedLaunches } from './sharedLaunch'
