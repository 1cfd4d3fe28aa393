/*
 * Manages the saves of a story: listing, starting, forking, switching, renaming and deleting them.
 * Looking up a save also checks its owner, and the save book does the creating and branching. One
 * save per story is meant to be current, so deleting the current one passes that mark on.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { openStory } from '../../shared/describeStory'
import { storyBook } from '../../shared/storyBook'
import { defaultName, type StorySave } from '../../shared/storySave'
import type { Person } from '../../world/records'

export default function addStorySaves({ get, post, delete: remove, state, now }: Service) {
  const once = answerOnce()
  const book = storyBook(state, now)

  const findSave = (user: Person, id = ''): StorySave => {
    const save = state.storySaves.get(id)
    if (save?.userId !== user.id) throw refuse(404, '故事存档不存在')
    return save
  }

  get('/story/:id/saves', ({ user, params }) => book.savesOf(user, params.id ?? '').map(book.describeEntry))

  post(
    '/story/:id/conversations',
    { body: { new_save: 'bool?', player_name: 'text?', player_role: 'text?', request_id: 'text?' } },
    ({ user, params, body }) => {
      const storyId = params.id ?? ''
      const saves = book.savesOf(user, storyId)
      const known = saves.find(({ isCurrent }) => isCurrent)
      // Opening a story again continues the current save; the name and role in the request are
      // then ignored.
      if (known && !body.new_save) return book.describe(known)
      // Saves that began from an agent card carry it with them. A new game reuses that card and
      // skips openStory, as there need not be a story behind it.
      const card = saves[0]?.card
      if (!card) openStory(state, user, storyId)
      const player = { name: body.player_name, role: body.player_role }
      return book.describe(once(user, body.request_id, () => book.begin(user, storyId, card, player)))
    },
  )

  post(
    '/story/conversations/:id/fork',
    { body: { message_id: 'id?', request_id: 'text?' } },
    ({ user, params, body }) => {
      const save = findSave(user, params.id)
      // The message id is optional. When it is given, it must belong to this very save, and this
      // is checked before anything is copied.
      if (body.message_id && !save.lines.some(({ id }) => id === body.message_id)) throw refuse(404, '这一条已经不在了')
      return book.describe(once(user, body.request_id, () => book.branch(save, body.message_id)))
    },
  )

  post('/story/conversations/:id/switch', ({ user, params }) => {
    const save = findSave(user, params.id)
    book.makeCurrent(save)
    return book.describe(save)
  })

  post('/story/conversations/:id/rename', { body: { name: 'text?' } }, ({ user, params, body }) => {
    const save = findSave(user, params.id)
    // A missing or blank name falls back to the default, so a save can't end up nameless through
    // spaces.
    save.name = body.name?.trim() || defaultName(save)
  })

  remove('/story/conversations/:id', ({ user, params }) => {
    const save = findSave(user, params.id)
    state.storySaves.delete(save.id)
    // Read after the deletion, so the deleted save can't be chosen again. If it was the last one,
    // there is no next save and nothing more to do.
    const [next] = book.savesOf(user, save.storyId)
    if (save.isCurrent && next) book.makeCurrent(next)
  })
}
