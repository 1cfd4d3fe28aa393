/** The locations of the legal documents. */
export const legalDocuments = {
  userAgreement: '/userAgreement',
  privacyPolicy: '/privacyPolicy',
  personalInfoList: '/legal/personalInfoList',
  thirdPartyList: '/legal/thirdPartyList',
  appPermissions: '/legal/appPermissions',
} as const

/**
 * The keys, such as "privacyPolicy", not the paths; an entry added above extends this type too.
 */
export type LegalDocument = keyof typeof legalDocuments
