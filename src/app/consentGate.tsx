import { router } from '@/core/router'
import { hasCurrentPrivacyConsent, PrivacyConsentPage } from '@/features/start/consent'
import { type LegalDocument, legalDocuments } from '@/shared/records/legalDocuments'
import { createRouteEntries } from './routeEntries'

/** The texts can be read before the app has any location. */
function openDocument(document: LegalDocument) {
  const path = legalDocuments[document]
  const entry = createRouteEntries().find(({ pattern }) => pattern === path)
  void router.pushPage(entry?.build?.({ path, query: {}, params: {}, args: undefined, pageKey: path }))
}

/**
 * Answers once the current privacy terms are accepted. Until then the consent page is the whole app: it is opened
 * with `router.pushPage`, before any location can be.
 */
export async function passConsentGate(): Promise<void> {
  if (await hasCurrentPrivacyConsent()) return
  await new Promise<void>((resolve) => {
    void router.pushPage(<PrivacyConsentPage onAgreed={resolve} openDocument={openDocument} />)
  })
}
