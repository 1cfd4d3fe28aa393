import { ApiException } from '@/core/api'
import { isMainlandPhone, phoneFormatters, sendLoginSmsCode, withoutBlanks } from '@/shared/phoneCodes'
import { GraphemeLimitFormatter } from '@/ui/form/formatters'

export const WRONG_PHONE = '请输入正确的 11 位手机号'

/** Cuts at eleven digits without the counter that a field's own limit brings: a number that is complete is no warning. */
export const wholePhone = [...phoneFormatters, new GraphemeLimitFormatter(11)]

/** Sends a code to a number that the user typed; fails with words of its own when that is none. */
export async function sendCodeToTypedPhone(phone: string): Promise<number> {
  if (!isMainlandPhone(phone)) throw new ApiException(WRONG_PHONE)
  return sendLoginSmsCode(withoutBlanks(phone))
}
