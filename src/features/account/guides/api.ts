import { apiGet, askList } from '@/core/api'
import { type JsonObject, readObjectList, readPositiveInt, readText } from '@/core/json'
import { formatTokenPrices, isModelAvailable, parseChatModel } from '@/shared/models'

/** What a reply of one chat model costs, as the price list shows it. */
export interface ModelPriceEntry {
  readonly title: string
  readonly description: string
  /** In energy. */
  readonly price: number
  /** For a model that is billed by length: there is no price for a reply. */
  readonly tokenPrices?: string
}

/** Two generations of the service name these fields in two ways; "dcription" is how the older one spells it. */
const readEntry = (item: JsonObject): ModelPriceEntry[] => {
  const model = parseChatModel(item)
  const entry = {
    title: readText(item.title ?? item.name),
    description: readText(item.dcription ?? item.provider),
    price: readPositiveInt(item.price ?? item.cost_per_msg, 1),
    tokenPrices: model.billingMode === 'TOKEN' ? formatTokenPrices(model) : undefined,
  }
  // what is out of service is offered nowhere, and has no price
  return entry.title && isModelAvailable(model) ? [entry] : []
}

export async function fetchModelPrices(): Promise<ModelPriceEntry[]> {
  const data = await askList('模型价格加载失败', apiGet('/model/getAiList'), '模型价格格式异常')
  return readObjectList(data, readEntry).flat()
}
