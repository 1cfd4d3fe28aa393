import { checkForUpdate } from './versionCheck'

/** At start: the way to offer a newer version, when there is one. */
export async function findUpdate(): Promise<(() => Promise<unknown>) | undefined> {
  const update = await checkForUpdate()
  if (!update) return undefined
  const { showUpdateDialog } = await import('./UpdateDialog')
  return () => showUpdateDialog(update)
}

/** "检查更新" in the settings. */
export async function checkVersionByHand(): Promise<void> {
  const { showVersionCheckDialog } = await import('./VersionCheckDialog')
  await showVersionCheckDialog()
}
