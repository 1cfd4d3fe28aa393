/*
 * Tests how materials are read, listed, deleted, renamed and saved, against the test service.
 * Faults added to the service delay or refuse a single request, which makes the order of answers
 * predictable.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { fetchMaterials, savePictureToLibrary } from './api'
import { materialAddress, readMaterialList, toPicked } from './material'
import { createMaterialLibrary, visibleMaterials } from './materialLibrary'

const app = runTestService()

test('materials are read from all answer formats and field names of the service', () => {
  // The 5 isn't an object but keeps its place in the list, so it gets an id from its index, 1. The
  // name 'null' counts as missing.
  const [first, second, third] =
    readMaterialList({ records: [{ materialId: ' 7 ', title: '猫' }, 5, { name: 'null' }] }) ?? []
  expect([first, second?.id, third]).toMatchObject([
    { id: '7', name: '猫', kind: 'image' },
    'material_1',
    { name: '未命名素材' },
  ])
  // Both the whole answer and its `data` may be JSON text. Type "1" is a video.
  expect(readMaterialList('{"data": "[{\\"id\\": 1, \\"type\\": \\"1\\"}]"}')).toMatchObject([
    { id: '1', kind: 'video' },
  ])
  // Without a list the result is undefined, which differs from an empty list.
  expect([readMaterialList(null), readMaterialList({ data: 5 })]).toEqual([undefined, undefined])
  // The blank video address gives way to the picture's, but the type remains that of a video.
  const film = { id: '1', name: '', time: '', kind: 'video', imageUrl: 'a.jpg', videoUrl: ' ' } as const
  expect([materialAddress(film), toPicked(film)]).toEqual(['a.jpg', { type: 1, url: 'a.jpg', avatar_url: 'a.jpg' }])
})

test('a deleted material does not come back with an older answer, and the search is kept', async () => {
  const library = createMaterialLibrary({ alive: true })
  await library.materials.refresh()
  const read = () => library.materials.state.get().value ?? []
  const [first, second] = read()
  if (!first || !second) throw new Error('nothing')
  // Holds back one list answer, so that it was requested before the deletion and arrives after it.
  app.service.faults.add({ path: '/model/getAllSu', times: 1, delay: 300 })
  library.toggleSearch()
  const reload = library.refresh()
  library.setQuery(' 塔')
  // The first load was one request. The second shows that the delayed reload is under way before
  // the deletion starts.
  await vi.waitFor(() => expect(app.service.seen.filter(({ path }) => path === '/model/getAllSu')).toHaveLength(2))
  await library.remove(first)
  await reload
  expect(read().map(({ id }) => id)).not.toContain(first.id)
  expect(visibleMaterials(read(), library.view.get()).map(({ name }) => name)).toEqual(['灯塔'])

  // A refused deletion must leave the very same object in the list, as `includes` compares
  // identity.
  app.service.faults.add({ path: '/model/deleteSu', times: 1, refuse: { code: 500, message: '正在使用' } })
  await library.remove(second)
  expect([snackSlot.get()?.text, read().includes(second)]).toEqual(['正在使用', true])
  await library.rename(second, '新灯塔')
  expect(read().find(({ id }) => id === second.id)?.name).toBe('新灯塔')
})

test('a picture that is saved twice is in the library once', async () => {
  const url = `${app.service.url}/media/agents/10001.jpg`
  await savePictureToLibrary(url)
  await savePictureToLibrary(url)
  expect((await fetchMaterials()).filter(({ imageUrl }) => imageUrl === url)).toHaveLength(1)
})
