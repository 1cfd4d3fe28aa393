import { session } from '@/core/session'
import { recordPrivacyConsent } from '@/features/start/consent/consent'
import { markLaunchAnimationShown } from '@/features/start/launch/intro'

/** Runs inside a page of the app, before its first start: as if somebody had signed in here yesterday. */
export async function settleIn(tokens?: { token: string; refresh_token: string; user_id: string }) {
  await recordPrivacyConsent()
  await markLaunchAnimationShown()
  if (!tokens) return
  await session.saveTokens(tokens.token, tokens.refresh_token)
  await session.saveUserId(tokens.user_id)
}
