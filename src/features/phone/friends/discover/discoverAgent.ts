/*
 * Turns the service's answers, whose field names and nesting vary, into pages of agents.
 * `readDiscoverPage` finds the raw list, splits it by review status and reads the reviewed items
 * with `readAgent`. The total, the categories and the sign that more will follow are looked up
 * separately through `lookInside`, so they can stand at different depths of one answer.
 */
import { pickInt, pickText, pickTextOr, readTruthy } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, readObjectList, textOf } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { requireId } from '@/core/requireId'
import { findList } from '@/shared/microChat/records/findList'
import { readAuditStatus } from '@/shared/microChat/records/friendship'
import { readAgentTags, readTagName } from '@/shared/microChat/records/tags'

/** An agent that is recommended as a friend. */
export interface DiscoverAgent {
  readonly agentId: string
  readonly name: string
  readonly subtitle: string
  readonly introduction: string
  readonly chatCount: number
  /** How many users have it as a friend. */
  readonly addCount: number
  readonly tags: readonly string[]
  readonly avatarUrl: string | undefined
}

export interface DiscoverPage extends ListPage<DiscoverAgent> {
  readonly categories: readonly string[]
}

/** The tab for agents of all categories. */
export const ALL_CATEGORIES = '推荐'
const MOST_CATEGORIES = 30

const readAgent = (fields: JsonObject): DiscoverAgent => ({
  agentId: requireId(pickText(fields, ['model_id', 'modelId', 'phone_id', 'phoneId', 'id'])),
  name: pickTextOr(fields, ['model_name', 'modelName', 'name'], '未命名智能体'),
  subtitle: pickTextOr(fields, ['model_sign', 'modelSign', 'subtitle', 'model_subtitle', 'modelSubtitle'], '智能体'),
  introduction: pickTextOr(
    fields,
    ['model_introduce', 'modelIntroduce', 'description', 'intro', 'introduce'],
    '暂无介绍',
  ),
  chatCount: pickInt(fields, ['chat_number', 'chatNumber', 'chats', 'chat_count', 'chatCount']) ?? 0,
  addCount:
    pickInt(fields, [
      'connect_number',
      'connectNumber',
      'followers',
      'follower_count',
      'followerCount',
      'add_count',
      'addCount',
    ]) ?? 0,
  tags: [...new Set(readAgentTags(fields))],
  avatarUrl: pickText(fields, ['avatar_url', 'avatarUrl']),
})

/** Reads from the answer itself, or else from its `result` or `data`. */
function lookInside<T>(answer: unknown, read: (fields: JsonObject) => T | undefined): T | undefined {
  const fields = asJsonObject(answer)
  // The outermost value wins, and `result` goes before `data`. Only null or undefined sends the
  // search deeper, so a `false` from `readHasMore` counts as found.
  return fields && (read(fields) ?? lookInside(fields.result, read) ?? lookInside(fields.data, read))
}

function readHasMore(fields: JsonObject): boolean | undefined {
  const said = [fields.hasMore, fields.has_more, fields.hasNext, fields.has_next].find((value) => !isAbsent(value))
  if (said !== undefined) return readTruthy(said)
  // Asked only if none of the four fields above is there. Its meaning is reversed: a last page of
  // 'true' gives false.
  return isAbsent(fields.isLastPage) ? undefined : !readTruthy(fields.isLastPage)
}

function readCategories(fields: JsonObject): string[] | undefined {
  const list = fields.categories ?? fields.categoryList ?? fields.category_list
  if (!Array.isArray(list)) return undefined
  // The tab for all agents is taken out because `createDiscover` puts it in front itself. Blank
  // and repeated names go too.
  const names = new Set(list.map(readTagName).filter((name) => name && name !== ALL_CATEGORIES))
  // Without names the result is undefined, not an empty list, so that `lookInside` goes on to the
  // nested objects.
  return names.size > 0 ? [...names].slice(0, MOST_CATEGORIES) : undefined
}

const isReviewed = (item: unknown) => readAuditStatus(asJsonObject(item) ?? {}) === 1

/** Leaves out agents that haven't passed their review. A page can therefore be short without being the last. */
export function readDiscoverPage(answer: unknown, pageSize: number): DiscoverPage {
  // `hasMore` counts this whole list, not just the reviewed items. With a page size of 6 and no
  // flag in the answer, six raw items mean that more may follow, even if one of them is left out,
  // and five mean the end. An empty list ends the paging whatever a flag says.
  const list = findList(answer, ['result', 'data', 'records', 'list', 'rows', 'items'])
  const isHidden = (item: unknown) => !isReviewed(item)
  return {
    items: readObjectList(
      list.filter((item) => !isHidden(item)),
      readAgent,
    ),
    leftOut: list.filter(isHidden).map((item) => textOf(asJsonObject(item)?.model_id)),
    hasMore: list.length > 0 && (lookInside(answer, readHasMore) ?? list.length >= pageSize),
    total: lookInside(answer, (fields) => pickInt(fields, ['total', 'totalCount', 'total_count', 'count'])),
    categories: lookInside(answer, readCategories) ?? [],
  }
}
