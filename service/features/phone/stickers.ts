/*
 * Connects the sticker routes to the shared sticker shelf, which holds the packs and each user's
 * lists and favorites.
 */
import type { Service } from '../../server'
import { keepPicture } from '../../shared/keepPicture'
import { stickerShelf } from '../../shared/phone/stickerShelf'

export default function addStickers({ get, post, delete: remove, state }: Service) {
  const shelf = stickerShelf(state)
  get('/deziv/sticker/home', ({ user }) => ({ ...shelf.listsOf(user), packs: shelf.packs }))
  get('/deziv/sticker/pack/:id', ({ user, params }) => ({ list: shelf.stickersIn(user, params.id ?? '') }))
  // `void` drops the result of the change, so that the favorites themselves don't become the
  // answer.
  post('/deziv/sticker/:id/favorite', ({ user, params }) => void shelf.favoritesOf(user).add(params.id ?? ''))
  remove('/deziv/sticker/:id/favorite', ({ user, params }) => void shelf.favoritesOf(user).delete(params.id ?? ''))
  remove('/deziv/sticker/:id', ({ user, params }) => shelf.remove(user, params.id ?? ''))

  const form = { file: 'file', name: 'text', description: 'text?', tags: 'text?', aiEnabled: 'bool' } as const
  // The uploaded file is kept as a picture, and the sticker only stores its address. Missing
  // descriptions and tags become empty strings.
  post('/deziv/sticker/custom', { body: form }, ({ user, body: { file, description = '', tags = '', ...rest } }) =>
    shelf.add(user, { ...rest, description, tags, imageUrl: keepPicture(state, file) }),
  )
}
