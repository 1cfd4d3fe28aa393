import { session } from '@/core/session'
import { recordPrivacyConsent } from '@/features/start/consent/consent'
import { markLaunchAnimationShown } from '@/features/start/launch/intro'
import { devicePrefs } from '@/platform/prefs'

/** Runs inside a page before the app's first start. Prepares the device as if the user had already signed in here. */
export async function prepareDevice(tokens?: { token: string; refresh_token: string; user_id: string }) {
  await recordPrivacyConsent()
  await markLaunchAnimationShown()
  if (!tokens) return
  await session.saveTokens(tokens.token, tokens.refresh_token)
  await session.saveUserId(tokens.user_id)
}

/** Everything that the device stores, by key and as JSON, decrypted. */
export async function readDevice(): Promise<[string, string][]> {
  const keys = await devicePrefs.keys()
  return Promise.all(
    keys.map(async (key) => [key, JSON.stringify(await devicePrefs.read(key)) ?? ''] as [string, string]),
  )
}
