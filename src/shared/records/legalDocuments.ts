/** The legal documents and where each is read. */
export const legalDocuments = {
  userAgreement: '/userAgreement',
  privacyPolicy: '/privacyPolicy',
  personalInfoList: '/legal/personalInfoList',
  thirdPartyList: '/legal/thirdPartyList',
  appPermissions: '/legal/appPermissions',
} as const

export type LegalDocument = keyof typeof legalDocuments
