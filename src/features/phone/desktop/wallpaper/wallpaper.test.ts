/*
 * These tests run a wallpaper against an in-memory device: a map of picture files and a shelf of
 * preferences. Calling `start` again over the same two stores stands for a restart, so whatever
 * the next wallpaper shows must have come out of storage. The cases cover replacing and deleting
 * the user's picture, lost files, failing writes and deletions, and two users who share one
 * picture store. Most of them compare the shown state with the files that are left, so that
 * neither a lost picture nor a leftover file goes unnoticed.
 */
import { expect, test } from 'vitest'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import type { PictureShelf } from './ownPictures'
import { createWallpaper } from './wallpaper'

function openDevice() {
  const files = new Map<string, Blob>()
  const pictures: PictureShelf = {
    async add(file) {
      // The name comes from the number of stored files, so it also tells the order of steps: a
      // replacement named `picture 2` can only arise if it was added while `picture 1` was still
      // there.
      const name = `picture ${files.size + 1}`
      files.set(name, file)
      return name
    },
    find: async (name) => files.get(name),
    names: async () => [...files.keys()],
    remove: async (name) => void files.delete(name),
  }
  const prefs = createPrefs(memoryShelf())
  const start = async () => {
    const wallpaper = createWallpaper(prefs, pictures)
    await wallpaper.ensure()
    return wallpaper
  }
  return { files, pictures, prefs, start }
}
const photo = new Blob(['photo'])

test("keeps the user's picture after a restart and behind another wallpaper, until it is replaced or deleted", async () => {
  const { files, start } = openDevice()
  const first = await start()
  // The `custom` preset has nothing to show before a picture was chosen, so choosing it must fail.
  await expect(first.choosePreset('custom')).rejects.toThrow()
  await first.usePicture(photo)
  await first.choosePreset('midnight')
  const next = await start()
  expect(next.current()).toEqual({ preset: 'midnight', picture: 'picture 1' })
  await next.choosePreset('custom')
  await next.usePicture(photo)
  expect([next.current(), [...files.keys()]]).toEqual([{ preset: 'custom', picture: 'picture 2' }, ['picture 2']])
  await next.deletePicture()
  // The third value comes from a fresh start, which proves that the deletion was saved and not
  // just applied in memory.
  expect([next.current(), files.size, (await start()).current()]).toEqual([
    { preset: 'aurora', picture: undefined },
    0,
    { preset: 'aurora', picture: undefined },
  ])
})

test('shows the default wallpaper when the picture is missing or the saved name is unknown', async () => {
  const { files, prefs, start } = openDevice()
  await (await start()).usePicture(photo)
  // Clearing the map goes round the wallpaper, so the preferences still name `picture 1` while its
  // file is gone.
  files.clear()
  // `toEqual` ignores keys that are undefined, so this also holds if `picture` is present but
  // undefined.
  expect((await start()).current()).toEqual({ preset: 'aurora' })
  await prefs.write('simulated_phone.wallpaper.preset', 'Velvet')
  expect((await start()).current().preset).toBe('aurora')
})

test("when the choice of a new picture can't be saved, the previous picture stays", async () => {
  const { files, prefs, start } = openDevice()
  const wallpaper = await start()
  await wallpaper.usePicture(photo)
  // The wallpaper already exists here, so the replacement reaches it only through the shared
  // `prefs` object. The real function is kept to be put back before the restart.
  const write = prefs.write
  prefs.write = async () => {
    throw new Error('full')
  }
  await expect(wallpaper.usePicture(photo)).rejects.toThrow('full')
  prefs.write = write
  // The failed attempt must leave no second file behind, as nothing would refer to it.
  expect([wallpaper.current().picture, [...files.keys()]]).toEqual(['picture 1', ['picture 1']])
  expect((await start()).current()).toEqual({ preset: 'custom', picture: 'picture 1' })
})

test("the picture is kept when the stored files can't be read, and a failed deletion can be repeated", async () => {
  const { files, pictures, start } = openDevice()
  await (await start()).usePicture(photo)
  const { names, remove } = pictures
  const stayClosed = () => Promise.reject(new Error('closed'))
  // Adding and finding still work; just listing and removing fail.
  Object.assign(pictures, { names: stayClosed, remove: stayClosed })
  const wallpaper = await start()
  expect(wallpaper.current()).toEqual({ preset: 'custom', picture: 'picture 1' })
  await expect(wallpaper.deletePicture()).rejects.toThrow('closed')
  await wallpaper.choosePreset('midnight')
  Object.assign(pictures, { names, remove })
  // The restart still finds `picture 1`, so the failed deletion didn't make the preferences forget
  // it. Otherwise it couldn't be repeated.
  expect((await start()).current()).toEqual({ preset: 'midnight', picture: 'picture 1' })
  await wallpaper.deletePicture()
  expect([wallpaper.current(), files.size]).toEqual([{ preset: 'midnight', picture: undefined }, 0])
})

test("each user has their own wallpaper, and deleting it doesn't delete another user's picture", async () => {
  const { files, pictures, start } = openDevice()
  await (await start()).usePicture(photo)
  // The second user has separate preferences but the same picture store, where their file becomes
  // `picture 2`.
  const other = createWallpaper(createPrefs(memoryShelf()), pictures)
  await other.ensure()
  expect(other.current()).toEqual({ preset: 'aurora' })
  await other.usePicture(photo)
  await other.deletePicture()
  expect([(await start()).current(), files.size]).toEqual([{ preset: 'custom', picture: 'picture 1' }, 1])
})
