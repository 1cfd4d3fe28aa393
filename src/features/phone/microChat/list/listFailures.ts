import { apiErrorTextOr, failureKindOf } from '@/core/api'

const OFFLINE = '网络连接失败，请检查网络'
const LATE = '请求超时，请稍后重试'

/** Returns the app's own text for network problems, else the service's reason. */
function wordFailure(error: unknown, fallback: string, late: string): string {
  const kind = failureKindOf(error)
  if (kind === 'timeout') return late
  return kind === 'connection' ? OFFLINE : apiErrorTextOr(error, fallback)
}

/** Why the list didn't load. */
export const loadFailureText = (error: unknown) => wordFailure(error, '获取聊天列表失败', '刷新超时，请检查网络后重试')

/** Why an action on a conversation failed. */
export const actionFailureText = (error: unknown) => wordFailure(error, '操作失败，请稍后重试', LATE)
