import { lazyScreen } from '@/core/router'

export { hasCurrentPrivacyConsent } from './consent'
export const PrivacyConsentPage = lazyScreen(() => import('./PrivacyConsentPage'))
