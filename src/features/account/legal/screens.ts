/*
 * Maps the legal and contact paths to their pages.
 */
import { lazyScreen, type Screens } from '@/core/router'

/**
 * One lazy screen serves all five document paths, so they share a page.
 */
const document = lazyScreen(() => import('./LegalDocumentPage'))

export default {
  '/userAgreement': document,
  '/privacyPolicy': document,
  '/legal/personalInfoList': document,
  '/legal/thirdPartyList': document,
  '/legal/appPermissions': document,
  '/contactUs': lazyScreen(() => import('./ContactPage')),
} satisfies Screens
