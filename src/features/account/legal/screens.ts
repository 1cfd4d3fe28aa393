import { later, type Screens } from '@/core/router'

const document = later(() => import('./LegalDocumentPage'))

export default {
  '/userAgreement': document,
  '/privacyPolicy': document,
  '/legal/personalInfoList': document,
  '/legal/thirdPartyList': document,
  '/legal/appPermissions': document,
  '/contactUs': later(() => import('./ContactPage')),
} satisfies Screens
