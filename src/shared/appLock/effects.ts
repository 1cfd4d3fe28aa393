import { perUser } from '@/core/perUser'
import { serviceTime } from '@/core/signing'
import { userPrefs } from '@/core/userPrefs'
import { createAppliedEffectStore } from './appliedEffects'
import { addLock, grantUnlock, type LockingAgent, loadInstalledApps } from './phone'
import { type InstalledApp, parseLockTarget, parseUnlockTarget } from './records'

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

/**
 * Agents don't always write the exact name, so this also accepts an app whose name contains the other or is part of it.
 */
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
    // stored first, so that an effect that fails isn't repeated days later
    if (await appliedEffects.markApplied(message.id)) await runEffect(agent, message)
  }
}

/**
 * Effects run one after the other. Finding an app takes a while, and otherwise an older message could lock it after a
 * newer one has unlocked it.
 */
let earlier: Promise<void> = Promise.resolve()

/**
 * Locks and unlocks apps as new messages of an agent say, once for each message. Other messages are ignored. Never
 * rejects.
 */
export function applyAppLockEffects(agent: LockingAgent, messages: readonly AppLockMessage[]): Promise<void> {
  earlier = earlier
    .then(() => runEach(agent, messages))
    .catch((error) => console.debug('应用锁副作用执行失败：', error))
  return earlier
}

/**
 * The same for the messages of a conversation that was loaded. Only carries out recent ones, and none on a new
 * installation.
 */
export async function rerunAppLockEffects(agent: LockingAgent, messages: readonly AppLockMessage[]): Promise<void> {
  const since = serviceTime() - RECENT_MS
  const due = messages
    .slice(-RECENT_MESSAGES)
    .filter((message) => !message.isMine && isAppLockMessage(message) && (message.sortTime ?? 0) >= since)
  if (due.length === 0) return
  const isFirstUse = await appliedEffects.seed(messages.filter(isAppLockMessage).map(({ id }) => id))
  if (!isFirstUse) await applyAppLockEffects(agent, due)
}
