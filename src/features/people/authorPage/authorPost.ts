/*
 * Turns a raw post record into a typed `AuthorPost`, renaming the service's fields.
 */
import { type JsonObject, readInt, readText, readTime } from '@/core/json'

/** A post as the page of its author announces it. */
export interface AuthorPost {
  readonly postId: string
  readonly content: string
  readonly createdAt: Date | undefined
  /**
   * Read from `post_like_count`; the comment count has the same prefix, unlike the time and the
   * content.
   */
  readonly likeCount: number
  readonly commentCount: number
}

export const readAuthorPost = (item: JsonObject): AuthorPost => ({
  postId: readText(item.post_id),
  content: readText(item.content),
  createdAt: readTime(item.create_at),
  likeCount: readInt(item.post_like_count),
  commentCount: readInt(item.post_comment_count),
})
