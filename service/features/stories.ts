/*
 * Answers the read-only story routes: a keyword search over published stories, the detail page of
 * one story, its endings, and the list of saves that a user has played. Handlers look up the
 * shared state at the moment of the request, so they keep no copy that could go stale. What
 * concerns saves, chapters and characters comes from one save book, built over the same state when
 * the routes are added.
 */
import { refuse } from '../answers'
import type { Service } from '../server'
import { CHAPTERS, NARRATOR, storyBook } from '../stories/saves'
import type { Story } from '../world/records'

/** The stories that everybody can find. */
export default function addStories(service: Service) {
  const { state } = service
  const book = storyBook(state, service.now)

  const authorOf = (story: Story) => state.people.get(story.authorId)?.name

  // Both the search results and the detail page start from these fields. The author's name is
  // looked up on each call, so it is undefined when the person is no longer in the state.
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
      // Without a keyword this is the empty string, which any present text includes, so a
      // published story matches by its title alone.
      const wanted = keyword.toLowerCase()
      const found = [...state.stories.values()].filter(
        (story) =>
          story.status === 'PUBLISHED' &&
          [story.title, story.introduction, authorOf(story)].some((text) => text?.toLowerCase().includes(wanted)),
      )
      // Pages count from 1: page 2 of size 10 gives end 20 and the slice 10 to 20. There is more
      // only if a 21st story was found.
      const end = page * size
      return { items: found.slice(end - size, end).map(describe), page, size, has_more: end < found.length }
    },
  )

  service.get('/story/:id', ({ user, params }) => {
    const story = state.stories.get(params.id ?? '')
    if (!story) throw refuse(404, '故事不存在')
    const hasChapters = book.hasChapters(story.id)
    return {
      ...describe(story),
      author_id: story.authorId,
      background_url: story.coverUrl,
      background_music_name: '潮汐',
      story_type: hasChapters ? 'PLOTTED' : 'OPEN',
      // what has to happen is for the narrator alone
      chapters: hasChapters ? CHAPTERS.map((title) => ({ title })) : [],
      player_role: '循着灯光来到这里的人',
      version: 1,
      owner: story.authorId === user.id,
      playable: true,
      active_conversation_id: book.savesOf(user, story.id).find(({ isCurrent }) => isCurrent)?.id,
      characters: book.charactersOf({ storyId: story.id }),
      opening_messages: [{ id: `opening-${story.id}`, model_id: NARRATOR, content: story.introduction }],
    }
  })

  // A save whose latest progress has no ending yields an empty list, which flatMap drops, so
  // unfinished saves leave no gaps in "mine".
  service.get('/story/:id/endings', ({ user, params }) => ({
    players: 1024,
    endings: [
      { kind: 'HAPPY', players: 412 },
      { kind: 'OPEN', players: 130 },
    ],
    mine: book.savesOf(user, params.id ?? '').flatMap(({ progress }) => progress.at(-1)?.ending ?? []),
  }))

  service.get('/story/conversations/mine', { query: { page: 'int', size: 'int' } }, ({ user, query }) => {
    const played = [...state.storySaves.values()]
      .filter(({ userId }) => userId === user.id)
      .sort((a, b) => b.updatedAt - a.updatedAt)
    const end = query.page * query.size
    const items = played.slice(end - query.size, end).map((save) => {
      // The messages are taken out so that the list carries just the text of the last one. Fields
      // of describeEntry replace those of the same name.
      const { messages, ...whole } = book.describe(save)
      return { ...whole, ...book.describeEntry(save), last_message: messages.at(-1)?.content }
    })
    return { items, page: query.page, has_more: end < played.length }
  })
}
