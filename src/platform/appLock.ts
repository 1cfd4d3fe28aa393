import { NativeFailure, nativeChannel, setBrowserForm } from './host'
import { devicePrefs } from './prefs'

/**
 * The lock that an agent may put on another app of the phone. The host keeps the locks, watches which app is in front
 * and covers a locked one. It must refuse `addLock` while "enabled" is false, and always for the home screen, the
 * settings and the phone, and it reports "manufacturer" in lower case.
 */
const CHANNEL = 'com.tidewell/app_lock'
export const appLockChannel = nativeChannel(CHANNEL)

interface Lock {
  package: string
  appName: string
  agentId: string
  agentName: string
  agentAvatar: string
}

interface PretendedPhone {
  accessibility?: boolean
  overlay?: boolean
  usageAccess?: boolean
  enabled?: boolean
  manufacturer?: string
  hasAutoStartSettings?: boolean
  locks?: Lock[]
}

/** A browser can lock nothing. It pretends to have these apps, and settings that a single tap switches on. */
const APPS: Readonly<Record<string, string>> = {
  'com.example.clips': '短视频',
  'com.example.shopping': '买买买',
  'com.example.puzzles': '消消乐',
  'com.example.novels': '追书',
  'com.android.settings': '设置',
}
const NEVER_LOCKED = ['com.android.settings']

const PHONE_KEY = 'browser_app_lock'
const readPhone = async () => JSON.parse((await devicePrefs.readText(PHONE_KEY)) ?? '{}') as PretendedPhone

async function answer(method: string, args: Partial<Lock> & { enabled?: boolean }): Promise<unknown> {
  const phone = await readPhone()
  const { locks = [], ...status } = phone
  const change = (part: PretendedPhone) => devicePrefs.write(PHONE_KEY, JSON.stringify({ ...phone, ...part }))
  const others = locks.filter((lock) => lock.package !== args.package)
  switch (method) {
    case 'status':
      return { ...status, lockCount: locks.length }
    case 'locks':
      return locks
    case 'installedApps':
      return Object.entries(APPS).map(([name, appName]) => ({ package: name, appName }))
    case 'setEnabled':
      return change({ enabled: args.enabled })
    case 'addLock':
      if (!phone.enabled || NEVER_LOCKED.includes(args.package ?? '')) throw new NativeFailure('refused', method)
      return change({ locks: [...others, args as Lock] })
    case 'grantUnlock':
      return change({ locks: others })
    case 'openAccessibilitySettings':
      return change({ accessibility: true })
    case 'openOverlaySettings':
      return change({ overlay: true })
    case 'openUsageAccessSettings':
      return change({ usageAccess: true })
    case 'sync':
    case 'openAutoStartSettings':
      return undefined
    default:
      throw new NativeFailure('missing', method)
  }
}

setBrowserForm(CHANNEL, (method, args) => answer(method, args ?? {}))
