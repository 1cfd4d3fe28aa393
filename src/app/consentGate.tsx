import { router } from '@/core/router'
import { hasCurrentPrivacyConsent, PrivacyConsentPage } from '@/features/start/consent'
import { prepareLaunch } from '@/features/start/launch'
import { type LegalDocument, legalDocuments } from '@/shared/records/legalDocuments'
import { createRouteEntries } from './routeEntries'

/** The texts can be read before the app has any location. */
function openDocument(document: LegalDocument) {
  const path = legalDocuments[document]
  const entry = createRouteEntries().find(({ pattern }) => pattern === path)
  void router.pushPage(entry?.build?.({ path, query: {}, params: {}, args: undefined, pageKey: path }))
}

/** The consent page itself is there by then. */
const AHEAD_MS = 1000

/**
 * Answers once the current privacy terms are accepted. Until then the consent page is the whole app: it is opened
 * with `router.pushPage`, before any location can be.
 */
export async function passConsentGate(): Promise<void> {
  if (await hasCurrentPrivacyConsent()) return
  // the app's own files, while the terms are being read
  setTimeout(() => prepareLaunch().catch(console.debug), AHEAD_MS)
  await new Promise<void>((resolve) => {
    void router.pushPage(<PrivacyConsentPage onAgreed={resolve} openDocument={openDocument} />)
  })
}
