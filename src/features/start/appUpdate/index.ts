import { loadOrTell } from '@/ui/feedback'
import { checkForUpdate } from './versionCheck'

export interface UpdateOffer {
  /** The app can't be used without this update. */
  readonly mustAnswer: boolean
  show(): Promise<unknown>
}

/** Checks for an update when the app starts. Returns undefined if there is none. */
export async function findUpdate(): Promise<UpdateOffer | undefined> {
  const update = await checkForUpdate()
  if (!update) return undefined
  const { showUpdateDialog } = await import('./UpdateDialog')
  return { mustAnswer: update.mustUpdate, show: () => showUpdateDialog(update) }
}

/** For "检查更新" in the settings. */
export async function checkVersionByHand(): Promise<void> {
  const dialog = await loadOrTell(() => import('./VersionCheckDialog'))
  await dialog?.showVersionCheckDialog()
}
