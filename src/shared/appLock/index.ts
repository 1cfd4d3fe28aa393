export { AppLockedCard, AppUnlockedCard, ONLY_ON_PHONES } from './AppLockCards'
export { type AppLockMessage, applyAppLockEffects, rerunAppLockEffects } from './effects'
export {
  type AppLockCommand,
  grantUnlock,
  invokeAppLock,
  type LockingAgent,
  loadAppLockStatus,
  loadAppLocks,
  loadInstalledApps,
  setAppLockEnabled,
} from './phone'
export { type AppLockEntry, type AppLockStatus, isAppLockReady, parseLockTarget, parseUnlockTarget } from './records'
