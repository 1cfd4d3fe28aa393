import type { Service } from '../server'
import type { Story } from '../world/records'

/** The stories that everybody can find. */
export default function addStories(service: Service) {
  const { state } = service

  const authorOf = (story: Story) => state.people.get(story.authorId)?.name

  const describe = (story: Story) => ({
    story_id: story.id,
    author_name: authorOf(story),
    title: story.title,
    cover_url: story.coverUrl,
    introduction: story.introduction,
    status: story.status,
    participant_count: story.agentIds.length,
    play_count: story.plays,
    update_time: new Date(story.updatedAt).toISOString(),
    review_reason: null,
  })

  service.get(
    '/story/discover',
    { query: { page: 'int', size: 'int', keyword: 'text?' } },
    ({ query: { page, size, keyword = '' } }) => {
      const wanted = keyword.toLowerCase()
      const found = [...state.stories.values()].filter(
        (story) =>
          story.status === 'PUBLISHED' &&
          [story.title, story.introduction, authorOf(story)].some((text) => text?.toLowerCase().includes(wanted)),
      )
      const end = page * size
      return { items: found.slice(end - size, end).map(describe), page, size, has_more: end < found.length }
    },
  )
}
