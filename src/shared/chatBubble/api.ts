/*
 * Fetches the bubble catalogue and turns the answer into typed items and energy.
 */
import { apiGet, askObject } from '@/core/api'
import { type BubbleCatalogue, readBubbleCatalogue } from './bubbles'

export const fetchBubbleCatalogue = async (): Promise<BubbleCatalogue> =>
  readBubbleCatalogue(await askObject('聊天气泡暂时无法打开', apiGet('/chat-bubbles')))
