import { ApiException } from '@/core/api'
import { isMainlandPhone, phoneFormatters, sendLoginSmsCode, withoutBlanks } from '@/shared/phoneCodes'
import { GraphemeLimitFormatter } from '@/ui/form/formatters'

export const WRONG_PHONE = '请输入正确的 11 位手机号'

/** Cuts off the text after eleven digits. A limit on the field itself would show a counter as a warning. */
export const wholePhone = [...phoneFormatters, new GraphemeLimitFormatter(11)]

/** Sends a code to a number that the user has typed. Throws an error with its own message if the number isn't valid. */
export async function sendCodeToTypedPhone(phone: string): Promise<number> {
  if (!isMainlandPhone(phone)) throw new ApiException(WRONG_PHONE)
  return sendLoginSmsCode(withoutBlanks(phone))
}
