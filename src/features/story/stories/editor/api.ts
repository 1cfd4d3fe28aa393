import { apiDelete, apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readObjectList, readText } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { removeSurely, UnclearAnswerError } from '@/shared/outbox'
import { parseStoryPage, type StorySummary } from '@/shared/stories'
import { type AuthorStory, readAuthorStory } from './authorStory'
import { parseStoryAgentOption, type StoryAgentOption } from './storyDraft'

const pathOf = (storyId: string, action = '') => `/story/author/${encodePathSegment(storyId)}${action}`

/** Throws if the answer contains no story, because the editor would otherwise be emptied. */
async function askForStory(failed: string, call: ReturnType<typeof apiGet>): Promise<AuthorStory> {
  const object = asJsonObject(await raisingCall(failed, call))
  const story = object && readAuthorStory(object)
  if (!story?.id) throw new UnclearAnswerError(failed)
  return story
}

export const fetchStoryAgents = async (): Promise<StoryAgentOption[]> =>
  readObjectList(await raisingCall('可用智能体加载失败', apiGet('/story/author/agents')), parseStoryAgentOption)

export const fetchAuthorStory = (storyId: string) => askForStory('故事草稿加载失败', apiGet(pathOf(storyId)))

/** Sending the same `requestId` again doesn't create a second story. */
export const saveStoryDraft = (story: JsonObject, requestId: string) =>
  askForStory('故事保存失败', apiPost('/story/author/save', { body: { ...story, request_id: requestId } }))

export const saveAndPublishStory = (story: JsonObject, requestId: string) =>
  askForStory(
    '故事保存并发布失败',
    apiPost('/story/author/save-and-publish', { body: { ...story, request_id: requestId } }),
  )

const OWN_STORIES_PER_PAGE = 20

/** All stories of the user, with any status. `page` starts at 0. */
export async function fetchAuthorStories(page: number): Promise<ListPage<StorySummary>> {
  const query = { page: page + 1, size: OWN_STORIES_PER_PAGE }
  return parseStoryPage(await raisingCall('作品列表加载失败', apiGet('/story/author/list', { query })))
}

/** Returns the new status, because the story may have to be reviewed first. */
export async function publishStory(storyId: string): Promise<string> {
  const data = await raisingCall('故事发布失败', apiPost(pathOf(storyId, '/publish')))
  return readText(asJsonObject(data)?.status)
}

export async function unpublishStory(storyId: string): Promise<void> {
  await raisingCall('故事下架失败', apiPost(pathOf(storyId, '/unpublish')))
}

export const deleteAuthorStory = removeSurely((storyId) => raisingCall('故事删除失败', apiDelete(pathOf(storyId))))
