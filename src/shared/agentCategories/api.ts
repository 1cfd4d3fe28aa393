import { apiGet, askList } from '@/core/api'
import { type JsonObject, readObjectList, readText } from '@/core/json'

/** A category of the square, for agents and cards. */
export interface AgentCategory {
  readonly id: string
  readonly name: string
  /** Proposed by this user, and not yet approved for the others. */
  readonly pending: boolean
}

export const readCategory = ({ first_type_id: id, first_type_name: name, pending }: JsonObject): AgentCategory => ({
  id: readText(id),
  name: readText(name),
  pending: pending === true || pending === 1,
})

export async function fetchCategories(): Promise<readonly AgentCategory[]> {
  const list = await askList('获取分类失败', apiGet('/model/getFirstType'))
  return readObjectList(list, readCategory).filter(({ id, name }) => id !== '' && name !== '')
}
