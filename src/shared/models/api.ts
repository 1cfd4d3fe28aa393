import { apiGet, loggingCall } from '@/core/api'
import { type ChatModel, parseChatModelList } from './chatModel'

/** Throws if the answer isn't a list. */
export const fetchChatModels = async (): Promise<readonly ChatModel[]> =>
  parseChatModelList(await loggingCall(apiGet('/model/getAiList')))
