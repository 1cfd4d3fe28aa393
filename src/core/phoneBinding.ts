import { stateHolder } from './holders'
import { isAbsent, type JsonObject, readBool, readPositiveInt, textOf } from './json'

/** Accounts made without a phone number may look around, but bind one before they chat, post or create. */
export interface PhoneBindingStatus {
  readonly bound: boolean
  readonly phone: string
  readonly required: boolean
  /** Undefined when the service doesn't say. */
  readonly guest: boolean | undefined
  readonly maxAccountsPerPhone: number
}

export function parsePhoneBindingStatus(data: JsonObject): PhoneBindingStatus {
  const phone = textOf(data.phone).trim()
  return {
    bound: readBool(data.bound, 'trimmed'),
    phone: phone.toLowerCase() === 'null' ? '' : phone,
    required: readBool(data.required, 'trimmed'),
    guest: isAbsent(data.guest) ? undefined : readBool(data.guest, 'trimmed'),
    maxAccountsPerPhone: readPositiveInt(data.max_accounts_per_phone, 3),
  }
}

/** The latest answer; nothing until the first one came. */
export const phoneBindingStatus = stateHolder<PhoneBindingStatus | undefined>(undefined)

/** A number was bound a moment ago; `phone` is that number, masked. */
export function markPhoneBound(phone: string) {
  phoneBindingStatus.set((known) => ({
    bound: true,
    phone,
    required: known?.required ?? false,
    guest: known && known.guest === undefined ? undefined : false,
    maxAccountsPerPhone: known?.maxAccountsPerPhone ?? 3,
  }))
}

/** Called when the service has refused something because no phone number is bound. */
export function markPhoneBindingRequired() {
  phoneBindingStatus.set((known) =>
    known?.guest && !known.bound
      ? known
      : {
          bound: false,
          phone: '',
          guest: true,
          required: known?.required ?? true,
          maxAccountsPerPhone: known?.maxAccountsPerPhone ?? 3,
        },
  )
}
