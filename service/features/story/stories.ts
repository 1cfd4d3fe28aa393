/*
 * Serves the player's side of stories: searching published ones, opening one, its endings, and the
 * user's own saves. Work that other routes also need sits in shared helpers, and the handlers here
 * mainly filter, page and merge their results. Both the search and the detail page call
 * finishReviews with the current time before they read a story.
 */
import type { Service } from '../../server'
import { describeStory, describeStoryDetail, finishReviews, openStory } from '../../shared/describeStory'
import { storyBook } from '../../shared/storyBook'
import { countEndings, endingsOf } from '../../shared/storyEndings'

export default function addStories(service: Service) {
  const { state } = service
  const book = storyBook(state, service.now)

  service.get(
    '/story/discover',
    { query: { page: 'int', size: 'int', keyword: 'text?' } },
    ({ query: { page, size, keyword = '' } }) => {
      // Has to come before the filter, which reads the status: a change made here then shows in
      // this same answer.
      finishReviews(state, service.now())
      // An empty keyword is part of any text, so the search then returns the published stories
      // unfiltered.
      const wanted = keyword.toLowerCase()
      const found = [...state.stories.values()].filter(
        (story) =>
          story.status === 'PUBLISHED' &&
          [story.title, story.introduction, state.people.get(story.authorId)?.name].some((text) =>
            text?.toLowerCase().includes(wanted),
          ),
      )
      // With page 3 and size 20, end is 60 and the slice covers 40 to 60. A page past the last
      // story is simply empty.
      const end = page * size
      return {
        items: found.slice(end - size, end).map((story) => describeStory(state, story)),
        page,
        size,
        has_more: end < found.length,
      }
    },
  )

  service.get('/story/:id', ({ user, params }) => {
    finishReviews(state, service.now())
    const story = openStory(state, user, params.id ?? '')
    // The save id is added after the spread, so it wins over a field of the same name. It is
    // undefined while the user has no current save of this story.
    return {
      ...describeStoryDetail(state, story, user, 'player'),
      active_conversation_id: book.savesOf(user, story.id).find(({ isCurrent }) => isCurrent)?.id,
    }
  })

  service.get('/story/:id/endings', ({ user, params: { id = '' } }) => {
    const { players, endings } = countEndings(state, id)
    return { players, endings, mine: endingsOf(state, user.id, id) }
  })

  service.get('/story/conversations/mine', { query: { page: 'int', size: 'int' } }, ({ user, query }) => {
    // The spread makes a new array, so sorting doesn't disturb the order of the saves in the
    // state.
    const played = [...state.storySaves.values()]
      .filter(({ userId }) => userId === user.id)
      .sort((a, b) => b.updatedAt - a.updatedAt)
    const end = query.page * query.size
    const items = played.slice(end - query.size, end).map((save) => {
      const { messages, ...whole } = book.describe(save)
      return { ...whole, ...book.describeEntry(save), last_message: messages.at(-1)?.content }
    })
    return { items, page: query.page, has_more: end < played.length }
  })
}
