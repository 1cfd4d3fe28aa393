import { later } from '@/core/router'

export { hasCurrentPrivacyConsent } from './consent'
export const PrivacyConsentPage = later(() => import('./PrivacyConsentPage'))
