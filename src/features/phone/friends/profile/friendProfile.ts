/*
 * Reads a profile from the service's answer, whatever nesting and field names it uses. `findAgent`
 * first goes down to the object that describes the agent, and `readFriendProfile` then picks each
 * value from that object alone. Missing values become defaults, empty texts or undefined, but an
 * answer without any agent throws, so the caller gets an error and not an empty profile.
 */
import { ApiException } from '@/core/api'
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readText } from '@/core/json'
import { readFlag } from '@/shared/microChat/records/friendship'

export interface FriendProfile {
  readonly agentId: string
  /** The user's own name for the agent, or else its name. */
  readonly name: string
  readonly subtitle: string
  readonly introduction: string
  readonly signature: string
  readonly avatarUrl: string | undefined
  readonly coverUrl: string | undefined
  readonly photos: readonly string[]
  readonly commentCount: number
  readonly isFriend: boolean
  /** Why the author isn't shown: they have given the agent up, or deleted their account. */
  readonly lostAuthor: 'released' | 'deleted' | undefined
  /** The state of the content review, which can prevent chatting. */
  readonly reviewState: number | undefined
}

/**
 * One of these keys is enough to recognise the agent, even if its value is null.
 */
const SIGNS = ['model_id', 'modelId', 'id', 'model_name', 'modelName', 'avatar_url', 'avatarUrl']

/** The agent can be nested in `result` or `data`. */
function findAgent(answer: unknown): JsonObject | undefined {
  const fields = asJsonObject(answer)
  if (!fields || SIGNS.some((key) => key in fields)) return fields
  // Only one path is followed: once `result` is an object, `data` beside it isn't tried. For an
  // agent in `data.result`, the search passes through both levels.
  return findAgent(asJsonObject(fields.result) ?? fields.data)
}

function readPhoto(item: unknown): string {
  const fields = asJsonObject(item)
  return fields ? pickTextOr(fields, ['image_url', 'imageUrl', 'url', 'path']) : readText(item)
}

function readPhotos(fields: JsonObject): string[] {
  const { dezIVImages, sim_qq_images, featuredImages, featured_image_urls, featuredImageUrls } = fields
  // The first list that is there wins, even if it is empty. The lists are not merged.
  const list = dezIVImages ?? sim_qq_images ?? featuredImages ?? featured_image_urls ?? featuredImageUrls
  // Repeated URLs are dropped, keeping the first, because `FeaturedPhotosCard` uses them as keys.
  return Array.isArray(list) ? [...new Set(list.map(readPhoto).filter(Boolean))] : []
}

export function readFriendProfile(answer: unknown): FriendProfile {
  const fields = findAgent(answer)
  if (!fields) throw new ApiException('智能体信息不存在')
  const author = readText(fields.author_name)
  // The flag decides if there is one, even when it is false. Only without it does the author's
  // name count, which then holds a fixed text in place of a name. The same goes for the deleted
  // account below.
  const isReleased = readFlag(fields, ['author_released', 'authorReleased']) ?? author === '作者已离开'
  const isDeleted = readFlag(fields, ['author_deleted', 'authorDeleted']) ?? author === '已注销用户'
  // The user's remark stands before the agent's own name: 老七 wins over 七. If the author is both
  // released and deleted, released is reported.
  return {
    agentId: pickTextOr(fields, ['model_id', 'modelId', 'phone_id', 'phoneId', 'id']),
    name: pickTextOr(
      fields,
      ['remark_name', 'remarkName', 'remark', 'model_name', 'modelName', 'name'],
      '未命名智能体',
    ),
    subtitle: pickTextOr(fields, ['model_type', 'modelType', 'subtitle', 'model_subtitle', 'modelSubtitle'], '智能体'),
    introduction: pickTextOr(fields, ['model_introduce', 'modelIntroduce', 'intro', 'introduce', 'description']),
    signature: pickTextOr(fields, ['model_sign', 'modelSign', 'signature', 'sign']),
    avatarUrl: pickText(fields, ['avatar_url', 'avatarUrl']),
    coverUrl: pickText(fields, ['bg_url', 'bgUrl', 'background_url', 'backgroundUrl', 'cover_url', 'coverUrl']),
    photos: readPhotos(fields),
    commentCount: pickInt(fields, ['comment_count', 'commentCount', 'comments_count', 'commentsCount']) ?? 0,
    isFriend: readFlag(fields, ['has_add', 'hasAdd']) ?? false,
    lostAuthor: isReleased ? 'released' : isDeleted ? 'deleted' : undefined,
    reviewState: pickInt(fields, ['content_review_state', 'contentReviewState']),
  }
}
