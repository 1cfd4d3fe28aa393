/*
 * Talks to the service about a comment target: its summary, who may write, and whether its
 * comments are closed. Each function builds a request, gives `raisingCall` or `askObject` a text
 * for failures, and hands the answer to a reader that fills in defaults. The two setters also go
 * through `setSurely` and cope with an answer that lacks the expected record or field.
 */
import { ApiException, apiGet, apiPost, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import type { CommentTarget } from '@/shared/comments/comment'
import { setSurely } from '@/shared/outbox'
import { readStoryDetail } from '@/shared/stories'
import {
  type CommentPermission,
  type CommentSettings,
  type Permission,
  readCommentPermission,
  readCommentSettings,
} from './commentSettings'
import { type CommentTargetSummary, readAgentSummary, summarizeStory } from './targetSummary'

const options = { receiveTimeout: 20_000 }

export async function fetchTargetSummary({ type, id, profileType }: CommentTarget): Promise<CommentTargetSummary> {
  if (type.trim().toLowerCase() === 'story') {
    if (!id.trim()) throw new ApiException('缺少评论目标 ID')
    const story = await raisingCall('故事详情加载失败', apiGet(`/story/${encodePathSegment(id)}`, { options }))
    return summarizeStory(readStoryDetail(asJsonObject(story) ?? {}), id)
  }
  // Each type other than a story is handled as an agent. The id is checked after trimming, so ' '
  // throws before a request is built.
  const agentId = id.trim()
  if (!agentId) throw new ApiException('缺少 model_id')
  const isOnPhone = ['deziv', 'simulated'].includes(profileType.trim().toLowerCase())
  const call = apiGet(isOnPhone ? '/phone/getQQInfo' : '/model/getModelInfo', { query: { model_id: agentId }, options })
  return readAgentSummary(await askObject('智能体信息加载失败', call, '智能体信息返回格式不正确'), agentId)
}

export async function fetchCommentPermission(agentId: string): Promise<CommentPermission> {
  const call = apiGet('/agent/comment-permission', { query: { model_id: agentId } })
  return readCommentPermission(await askObject('评论权限加载失败', call), agentId)
}

/** Returns the permission that is valid now. */
export async function setCommentPermission(agentId: string, permission: Permission): Promise<Permission> {
  const body = { model_id: agentId, permission }
  const send = () => raisingCall('评论权限设置失败', apiPost('/agent/comment-permission', { body }))
  const answer = asJsonObject(await setSurely(send))
  // The reader turns a missing permission into 'ALL', so a successful change to 'MUTUAL' with a
  // bare answer would look like 'ALL'. Hence the wanted value is returned in that case, while a
  // permission named by the service wins.
  return answer?.permission === undefined ? permission : readCommentPermission(answer, agentId).permission
}

export async function fetchCommentSettings(agentId: string): Promise<CommentSettings> {
  const call = apiGet('/comment/settings', { query: { model_id: agentId } })
  return readCommentSettings(await askObject('评论区设置加载失败', call), agentId)
}

export async function setCommentsClosed(agentId: string, closed: boolean): Promise<CommentSettings> {
  const fallback = closed ? '关闭评论区失败，请稍后再试' : '打开评论区失败，请稍后再试'
  const body = { model_id: agentId, closed }
  const answer = await setSurely(() => raisingCall(fallback, apiPost('/comment/settings', { body })))
  // An empty record would read as open and not manageable, so the substitute carries the requested
  // `closed` value and keeps the controls.
  return readCommentSettings(asJsonObject(answer) ?? { comments_closed: closed, can_manage: true }, agentId)
}
