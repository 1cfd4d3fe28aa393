import { ApiException } from '@/core/api'
import { isMainlandPhone, sendLoginSmsCode, withoutBlanks } from '@/shared/phoneCodes'

export const WRONG_PHONE = '请输入正确的 11 位手机号'

/** Sends a code to a number that the user typed; fails with words of its own when that is none. */
export async function sendCodeToTypedPhone(phone: string): Promise<number> {
  if (!isMainlandPhone(phone)) throw new ApiException(WRONG_PHONE)
  return sendLoginSmsCode(withoutBlanks(phone))
}
