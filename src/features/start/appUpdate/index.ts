import { loadOrTell } from '@/ui/feedback'
import { checkForUpdate } from './versionCheck'

export interface UpdateOffer {
  /** The app can't be used without it. */
  readonly mustAnswer: boolean
  show(): Promise<unknown>
}

/** At start: the way to offer a newer version, when there is one. */
export async function findUpdate(): Promise<UpdateOffer | undefined> {
  const update = await checkForUpdate()
  if (!update) return undefined
  const { showUpdateDialog } = await import('./UpdateDialog')
  return { mustAnswer: update.mustUpdate, show: () => showUpdateDialog(update) }
}

/** "检查更新" in the settings. */
export async function checkVersionByHand(): Promise<void> {
  const dialog = await loadOrTell(() => import('./VersionCheckDialog'))
  await dialog?.showVersionCheckDialog()
}
