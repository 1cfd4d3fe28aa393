/*
 * Runs the sticker library, the upload form and the reader of answers against a test service, so
 * that requests, parsing and state are checked together. The file picker and the confirmation are
 * mocked, and faults added to the service make single calls fail or lose their answer. Some tests
 * count or await the requests in `app.service.seen`, so an additional request in the code can
 * break them.
 */
import { expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import type * as sheets from '@/ui/sheets'
import { fetchStickerHome, uploadSticker } from './api'
import { readStickerHome } from './records'
import { createStickerLibrary, stickersOf, tabOfPack } from './stickerLibrary'
import { createStickerUpload, nameOfFile } from './upload/stickerUpload'

// Only the confirmation is replaced, and it answers yes at once; the rest of the module stays
// real.
vi.mock('@/ui/sheets', async (load) => ({ ...(await load<typeof sheets>()), confirmInDialog: vi.fn(async () => true) }))

vi.mock('@/platform/pickFile', () => ({ pickFile: async () => new File(['x'], 'rain.png', { type: 'image/png' }) }))

const app = runTestService()
const CATS = 'system-cat-pack-v1'

const openLibrary = async () => {
  const library = createStickerLibrary(createPageLife('chat', '/', { isTop: () => true, close() {}, changed() {} }))
  await library.load()
  // shown reads the state anew on each call. It gives undefined while the open tab is still
  // loading.
  return { ...library, shown: () => stickersOf(library.state.get())?.map(({ name }) => name) }
}

test('reads stickers at any depth of the answer, and leaves out incomplete stickers and packs', () => {
  // Only the first recent entry survives: "7" has no picture, and the third has no id. The first
  // gets its name from its id, which is one of the app's own stickers. The pack is dropped for its
  // missing id.
  const home = { recent: [{ id: 'system-cat-happy-v1' }, { id: '7' }, { imageUrl: '/a.png' }], packs: [{ name: 'x' }] }
  // The same record bare, wrapped twice, and as a JSON text inside a wrapper.
  for (const answer of [home, { data: { result: home } }, { data: JSON.stringify(home) }])
    expect(readStickerHome(answer)).toMatchObject({ recent: [{ name: '开心' }], favorites: [], mine: [], packs: [] })
  // Broken JSON gives empty lists and doesn't throw.
  expect(readStickerHome('{')).toEqual({ recent: [], favorites: [], mine: [], packs: [] })
})

test('a pack of stickers is loaded once and shows new favorites, and a sent sticker is the first recent one', async () => {
  const { select, shown, state, toggleFavorite, load, noteSent } = await openLibrary()
  select(tabOfPack(CATS))
  // The second call comes while the first is still loading the pack, so it must not send another
  // request.
  select(tabOfPack(CATS))
  await vi.waitFor(() => expect(shown()).toHaveLength(8))
  const [first] = stickersOf(state.get()) ?? []
  if (!first) return expect.unreachable()
  const counts: (number | undefined)[] = []
  // Records how many stickers are visible after each change of state while the favorite is saved
  // and the lists are loaded again.
  const stop = state.watch(() => counts.push(shown()?.length))
  await toggleFavorite(first)
  // toggleFavorite resolves without waiting for the pack, which reload only starts to load, so the
  // new star has to be awaited.
  await vi.waitFor(() => expect(stickersOf(state.get())?.[0]?.favorite).toBe(true))
  stop()
  // Neither undefined nor 0 may occur: the old 8 stickers stay visible until the new ones replace
  // them.
  expect(new Set(counts)).toEqual(new Set([8]))
  // One request for the first opening and one for the reload after the favorite changed.
  expect(app.service.seen.filter(({ path }) => path.startsWith('/deziv/sticker/pack'))).toHaveLength(2)
  noteSent(first)
  select('recent')
  expect(shown()?.[0]).toBe(first.name)
  // No pack has this id, so the next load has to return to the recent stickers.
  select(tabOfPack('gone'))
  await load()
  expect(state.get().tab).toBe('recent')
})

test("a sticker that the user adds appears among the user's own, and can be deleted", async () => {
  const { add, remove, shown, state } = await openLibrary()
  // Takes the place of the upload page: the sticker is uploaded directly, and the answer true
  // makes add open the user's own stickers.
  vi.spyOn(router, 'push').mockImplementation(async () => {
    const file = new File(['GIF89a'], 'a.gif', { type: 'image/gif' })
    await uploadSticker(file, { name: '委屈', description: '', tags: '', aiEnabled: false })
    return true as never
  })
  await add()
  expect([state.get().tab, shown(), stickersOf(state.get())?.[0]?.aiEnabled]).toEqual(['mine', ['委屈'], false])
  const [own] = stickersOf(state.get()) ?? []
  if (own) await remove(own)
  expect(shown()).toEqual([])
  // the user goes back without an answer, but the sticker has arrived
  vi.mocked(router.push).mockImplementationOnce(async () => {
    await uploadSticker(new File(['x'], 'b.png', { type: 'image/png' }), {
      name: '抱抱',
      description: '',
      tags: '',
      aiEnabled: true,
    })
    return undefined as never
  })
  // Without an answer add doesn't change the tab, but loads the lists all the same. The tab "mine"
  // is still open from before.
  await add()
  expect(shown()).toEqual(['抱抱'])
})

test('a sticker is added only once if the answer is lost and the user renames it and tries again', async () => {
  const form = createStickerUpload(createPageLife('upload', '/', { isTop: () => true, close() {}, changed() {} }))
  await form.pick()
  // Waits for the form's first request, so that it can't use up a fault that is meant for submit.
  await vi.waitFor(() => expect(app.service.seen).toHaveLength(1))
  app.service.faults.add({ path: '/deziv/sticker/custom', times: 1, loseAnswer: true })
  // With this the form can't find out from the stickers' list whether the upload arrived, so the
  // user has to try again.
  app.service.faults.add({ path: '/deziv/sticker/home', times: 1, refuse: { code: 500 } })
  await form.submit()
  form.change({ name: '下雨' })
  await form.submit()
  // The service had already received the sticker before it was renamed, yet only one may remain,
  // under the new name.
  expect((await fetchStickerHome()).mine.map(({ name }) => name)).toEqual(['下雨'])
})

test('an unfinished sticker is restored when the page opens again, but not one that was added', async () => {
  const open = () => {
    const page = createPageLife('upload', '/', { isTop: () => true, close() {}, changed() {} })
    return { page, ...createStickerUpload(page) }
  }
  const first = open()
  await first.pick()
  first.change({ description: '下雨天' })
  // Gives the form time to store the draft before its page ends.
  await new Promise((done) => setTimeout(done, 100))
  first.page.end()
  const next = open()
  await vi.waitFor(() => expect(next.form.get()).toMatchObject({ description: '下雨天', file: expect.any(File) }))
  await next.submit()
  next.page.end()
  const last = open()
  // A fixed wait, because the expected form is also the initial one: vi.waitFor would succeed at
  // once, before a wrongly kept draft could appear.
  await new Promise((done) => setTimeout(done, 100))
  expect(last.form.get()).toMatchObject({ description: '', file: undefined })
})

test("a sticker counts as added if the answer is lost, even if the stickers couldn't be loaded before", async () => {
  // Meant for the request that the form makes first. It applies once, so the list can be loaded
  // again after the upload.
  app.service.faults.add({ path: '/deziv/sticker/home', times: 1, refuse: { code: 500 } })
  const page = createPageLife('upload', '/', { isTop: () => true, close: vi.fn(), changed() {} })
  const form = createStickerUpload(page)
  await form.pick()
  await vi.waitFor(() => expect(app.service.seen).toHaveLength(1))
  app.service.faults.add({ path: '/deziv/sticker/custom', times: 1, loseAnswer: true })
  await form.submit()
  expect(toastSlot.get()?.text).toBe('已添加到我的表情')
})

// Only the last extension is removed, and ".gif" stays whole because nothing precedes the dot. A
// blank rest gives the default name, and the long screenshot name is cut to its first 30
// characters.
test.each([
  ['cat.smile.gif', 'cat.smile'],
  ['.gif', '.gif'],
  [' .gif', '我的表情'],
  ['cat', 'cat'],
  ['Screenshot_2026-12-31-05-20-00-00_1b2c.png', 'Screenshot_2026-12-31-05-20-00'],
])('a sticker made from the file "%s" gets the name "%s"', (fileName, name) => {
  expect(nameOfFile(fileName)).toBe(name)
})
