/*
 * Keeps each user's stickers in memory: pictures of their own, favourites and the ones sent last.
 * Favourites and recent stickers are stored as bare ids and turned into full descriptions only
 * when read, so an id that no longer resolves drops out of the lists. The methods reach a user's
 * data through one lookup that creates it on first use.
 */
import { refuse } from '../../http/answers'
import type { World } from '../../world/makeWorld'
import type { Person } from '../../world/records'
import { oneFor } from '../oneFor'

export interface OwnSticker {
  id: string
  name: string
  description: string
  tags: string
  aiEnabled: boolean
  imageUrl: string
}

/**
 * Each word becomes part of a sticker id, such as system-cat-love-v1. Renaming one would stop ids
 * already held as favourites or recent from resolving.
 */
const MOODS = ['happy', 'love', 'sad', 'angry', 'shocked', 'speechless', 'sleepy', 'cheer']

/** The app contains the pictures. */
const PACKS = [
  { family: 'cat', name: '猫猫日常', stickers: MOODS },
  { family: 'lantern', name: '灯笼', stickers: MOODS },
  { family: 'mood', name: '心情', stickers: MOODS },
  { family: 'meme-hamster', name: '仓鼠', stickers: ['lie-down', 'peek', 'bite', 'dont-scold', 'cant-hear', 'coming'] },
  { family: 'meme-rabbit', name: '兔兔', stickers: ['hug', 'really', 'disagree', 'polite', 'run', 'praise'] },
  { family: 'meme-otter', name: '水獭', stickers: ['grab', 'fine', 'cracked', 'impressive', 'lazy', 'help'] },
].map(({ family, name, stickers }) => ({
  id: `system-${family}-pack-v1`,
  name,
  stickerIds: stickers.map((sticker) => `system-${family}-${sticker}-v1`),
}))

const MOST_RECENT = 16

/** The users' stickers: packs of the app, and pictures of their own. */
function openShelf(state: World) {
  const shelves = new Map<string, { own: OwnSticker[]; favorites: Set<string>; recent: string[] }>()
  // A new user starts with one favourite, whose id has to match a sticker in PACKS to be shown.
  const shelfOf = ({ id }: Person) => {
    const shelf = shelves.get(id) ?? { own: [], favorites: new Set(['system-cat-love-v1']), recent: [] }
    shelves.set(id, shelf)
    return shelf
  }
  // Looks among the user's own pictures first, then in the packs. Gives undefined for an id found
  // in neither.
  const describe = (user: Person, id: string) => {
    const { own, favorites } = shelfOf(user)
    const made = own.find((sticker) => sticker.id === id)
    const favorite = favorites.has(id)
    if (made) return { ...made, thumbnailUrl: made.imageUrl, sourceType: 'USER', favorite }
    const pack = PACKS.find(({ stickerIds }) => stickerIds.includes(id))
    return pack && { id, packId: pack.id, sourceType: 'SYSTEM', favorite }
  }
  // The empty array makes flatMap skip unknown ids, and the others keep their order.
  const describeAll = (user: Person, ids: Iterable<string>) => [...ids].flatMap((id) => describe(user, id) ?? [])

  return {
    packs: PACKS.map(({ id, name }) => ({ id, name })),
    listsOf(user: Person) {
      const { own, favorites, recent } = shelfOf(user)
      return {
        recent: describeAll(user, recent),
        favorites: describeAll(user, favorites),
        myStickers: describeAll(
          user,
          own.map(({ id }) => id),
        ),
      }
    },
    stickersIn(user: Person, packId: string) {
      const pack = PACKS.find(({ id }) => id === packId)
      if (!pack) throw refuse(404, '表情包不存在')
      return describeAll(user, pack.stickerIds)
    },
    /** Notes that the user has sent a sticker, and returns it. */
    use(user: Person, id: string) {
      const sticker = describe(user, id)
      if (!sticker) throw refuse(404, '表情不存在')
      const shelf = shelfOf(user)
      // A repeated sticker moves to the front: sending c when the list is [a, b, c] gives [c, a,
      // b].
      shelf.recent = [id, ...shelf.recent.filter((other) => other !== id)].slice(0, MOST_RECENT)
      return sticker
    },
    add(user: Person, sticker: Omit<OwnSticker, 'id'>) {
      const made = { id: state.nextId(), ...sticker }
      shelfOf(user).own.unshift(made)
      return made
    },
    remove(user: Person, id: string) {
      const shelf = shelfOf(user)
      if (!shelf.own.some((sticker) => sticker.id === id)) throw refuse(404, '表情不存在')
      // The id may stay in the recent list, where describeAll skips it.
      shelf.own = shelf.own.filter((sticker) => sticker.id !== id)
      shelf.favorites.delete(id)
    },
    // This is the stored set itself, so what a caller adds or deletes changes the shelf.
    favoritesOf: (user: Person) => shelfOf(user).favorites,
  }
}

export const stickerShelf = oneFor(openShelf)
