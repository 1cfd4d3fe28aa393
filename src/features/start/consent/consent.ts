import { devicePrefs, type Prefs } from '@/platform/prefs'

const KEY = 'privacy_consent_version'
/** Change this whenever the legal texts change: all users are then asked again. */
const CURRENT_TERMS = '2026-10-19-v5'

export async function hasCurrentPrivacyConsent(store: Pick<Prefs, 'readText'> = devicePrefs): Promise<boolean> {
  return (await store.readText(KEY)) === CURRENT_TERMS
}

export const recordPrivacyConsent = (store: Pick<Prefs, 'write'> = devicePrefs) => store.write(KEY, CURRENT_TERMS)
