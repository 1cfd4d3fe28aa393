import { perUser } from '@/core/perUser'
import { userPrefs } from '@/core/userPrefs'
import { createAppliedEffectStore } from './appliedEffects'
import { addLock, grantUnlock, type LockingAgent, loadInstalledApps } from './phone'
import { type InstalledApp, parseLockTarget, parseUnlockTarget } from './records'

/** What is read of a message of the messenger. */
export interface AppLockMessage {
  readonly id: string
  readonly type: string
  readonly text: string
  readonly isMine: boolean
  /** Milliseconds since 1970. */
  readonly sortTime?: number
}

const appliedEffects = perUser(() => createAppliedEffectStore(userPrefs()))

const RECENT_MESSAGES = 30
const RECENT_MS = 24 * 3_600_000

const isAppLockMessage = ({ type }: AppLockMessage) => ['APP_LOCK', 'APP_UNLOCK'].includes(type.toUpperCase())

/** Agents write names as they like: the very name first, then one that holds the other. */
export function findNamedApp(apps: readonly InstalledApp[], wanted: string): InstalledApp | undefined {
  const named = apps.map((app) => ({ app, name: app.appName.trim() })).filter(({ name }) => name)
  const found =
    named.find(({ name }) => name === wanted) ??
    named.find(({ name }) => name.includes(wanted) || wanted.includes(name))
  return found?.app
}

async function lockNamedApp(agent: LockingAgent, wanted: string) {
  const app = findNamedApp(await loadInstalledApps(), wanted)
  if (app) await addLock(app, agent)
  else console.debug(`应用锁：找不到「${wanted}」对应的已装应用，本次不锁`)
}

async function runEffect(agent: LockingAgent, { type, text }: AppLockMessage) {
  const kind = type.toUpperCase()
  console.debug(`应用锁：收到 ${kind}，内容=${text}`)
  if (kind === 'APP_UNLOCK') {
    const app = parseUnlockTarget(text)
    if (app) await grantUnlock(app.packageName)
    return
  }
  const wanted = parseLockTarget(text)
  if (wanted) await lockNamedApp(agent, wanted)
}

async function runEach(agent: LockingAgent, messages: readonly AppLockMessage[]) {
  for (const message of messages) {
    if (message.isMine || !isAppLockMessage(message)) continue
    // noted first: what went wrong on the way isn't tried again days later
    if (await appliedEffects.markApplied(message.id)) await runEffect(agent, message)
  }
}

/** Finding an app takes the phone a while: one that was freed since must not be locked by the older message after that. */
let earlier: Promise<void> = Promise.resolve()

/**
 * Carries out what the agent's messages lock and free, each of them once: for the messages that a send brings. Others
 * among them are passed over. Never fails.
 */
export function applyAppLockEffects(agent: LockingAgent, messages: readonly AppLockMessage[]): Promise<void> {
  earlier = earlier
    .then(() => runEach(agent, messages))
    .catch((error) => console.debug('应用锁副作用执行失败：', error))
  return earlier
}

/** The same for a conversation that was loaded: only what is recent, and on first use nothing. */
export async function rerunAppLockEffects(agent: LockingAgent, messages: readonly AppLockMessage[]): Promise<void> {
  const since = Date.now() - RECENT_MS
  const due = messages
    .slice(-RECENT_MESSAGES)
    .filter((message) => !message.isMine && isAppLockMessage(message) && (message.sortTime ?? 0) >= since)
  if (due.length === 0) return
  const isFirstUse = await appliedEffects.seed(messages.filter(isAppLockMessage).map(({ id }) => id))
  if (!isFirstUse) await applyAppLockEffects(agent, due)
}
