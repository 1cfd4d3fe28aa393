import { router } from '@/core/router'
import { hasCurrentPrivacyConsent, PrivacyConsentPage } from '@/features/start/consent'
import { prepareLaunch } from '@/features/start/launch'
import { type LegalDocument, legalDocuments } from '@/shared/records/legalDocuments'
import { createRouteEntries } from './routeEntries'

/** Opens a legal text from the consent page, when the router has no routes yet. */
function openDocument(document: LegalDocument) {
  const path = legalDocuments[document]
  const entry = createRouteEntries().find(({ pattern }) => pattern === path)
  void router.pushPage(entry?.build?.({ path, query: {}, params: {}, args: undefined, pageKey: path }))
}

/** Long enough for the consent page itself to load first. */
const AHEAD_MS = 1000

/**
 * Resolves when the user has accepted the current privacy terms. Until then only the consent page is shown. It is
 * opened with `router.pushPage`, because there are no routes yet.
 */
export async function passConsentGate(): Promise<void> {
  if (await hasCurrentPrivacyConsent()) return
  // loads the app's own files while the user reads the terms
  setTimeout(() => prepareLaunch().catch(console.debug), AHEAD_MS)
  await new Promise<void>((resolve) => {
    void router.pushPage(<PrivacyConsentPage onAgreed={resolve} openDocument={openDocument} />)
  })
}
