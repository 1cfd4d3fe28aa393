import { ApiException } from '@/core/api'
import { asJsonObject, parseWhole, textOf } from '@/core/json'

const DELISTED = 40071

export const isDelistedCode = (code: unknown): boolean => parseWhole(textOf(code)) === DELISTED

/** Whether the agent was taken down. Its chat can still be read, but not continued. */
export const isAgentDelistedError = (error: unknown): error is ApiException =>
  error instanceof ApiException && (isDelistedCode(error.code) || isDelistedCode(asJsonObject(error.data)?.code))

export const delistedMessage = (error: unknown): string =>
  (error instanceof ApiException && error.message.trim()) || '这个智能体已下架，只能查看聊天记录'
