import type { PhoneBindingStatus } from '@/core/phoneBinding'

/** Whether the account can only look around until a number is bound. */
export const isRestricted = ({ guest, required }: PhoneBindingStatus): boolean => guest ?? required

export const needsPhoneBanner = (status: PhoneBindingStatus | undefined): boolean =>
  status !== undefined && !status.bound && isRestricted(status)
