import { apiGet, askList } from '@/core/api'
import { type JsonObject, readObjectList, readPositiveInt, readText } from '@/core/json'
import { formatTokenPrices, isModelAvailable, parseChatModel } from '@/shared/models'

/** The price of a language model's reply, as the price list shows it. */
export interface ModelPriceEntry {
  readonly title: string
  readonly description: string
  /** In energy. */
  readonly price: number
  /** For models that are billed by length and so have no price for a reply. */
  readonly tokenPrices?: string
}

/** Two versions of the service use different names for these fields. "dcription" is the older one's spelling. */
const readEntry = (item: JsonObject): ModelPriceEntry[] => {
  const model = parseChatModel(item)
  const entry = {
    title: readText(item.title ?? item.name),
    description: readText(item.dcription ?? item.provider),
    price: readPositiveInt(item.price ?? item.cost_per_msg, 1),
    tokenPrices: model.billingMode === 'TOKEN' ? formatTokenPrices(model) : undefined,
  }
  // a model that is out of service isn't offered, so it has no price
  return entry.title && isModelAvailable(model) ? [entry] : []
}

export async function fetchModelPrices(): Promise<ModelPriceEntry[]> {
  const data = await askList('模型价格加载失败', apiGet('/model/getAiList'), '模型价格格式异常')
  return readObjectList(data, readEntry).flat()
}
