/*
 * Fetches a story's details and its endings, gives each failed call an error text for the user,
 * and turns the answers into typed records.
 */
import { apiGet, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { type EndingsSummary, readEndingsSummary, readStoryDetail, type StoryDetail } from '@/shared/stories'

const pathOf = (storyId: string) => `/story/${encodePathSegment(storyId)}` as const

export async function fetchStoryDetail(storyId: string): Promise<StoryDetail> {
  // An answer that isn't a JSON object is read as one without fields.
  const story = readStoryDetail(asJsonObject(await raisingCall('故事详情加载失败', apiGet(pathOf(storyId)))) ?? {})
  // the answer may not contain the id
  return { ...story, id: story.id || storyId }
}

export const fetchEndings = async (storyId: string): Promise<EndingsSummary> =>
  readEndingsSummary(await raisingCall('结局图鉴加载失败', apiGet(`${pathOf(storyId)}/endings`)))
