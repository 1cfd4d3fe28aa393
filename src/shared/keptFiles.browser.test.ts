import { expect, test, vi } from 'vitest'
import { createKeptFiles } from './keptFiles'

test('a file is kept on the device as long as a text refers to it', async () => {
  const before = createKeptFiles()
  const picture = new File(['pixels'], 'card.jpg', { type: 'image/jpeg' })
  const text = before.writeWithFiles({ words: '{"file":"a"}', pictures: [picture] })
  const afterReload = async () =>
    (await createKeptFiles().readWithFiles(text)) as { words: string; pictures: (File | undefined)[] }
  const { words, pictures } = await vi.waitFor(async () => {
    const found = await afterReload()
    return found.pictures[0] ? found : Promise.reject(new Error('no file'))
  })
  const [file] = pictures
  expect([words, file?.name, file?.type, await file?.text()]).toEqual([
    '{"file":"a"}',
    'card.jpg',
    'image/jpeg',
    'pixels',
  ])
  before.dropFiles(text, text)
  before.dropFiles(text)
  await vi.waitFor(async () => expect((await afterReload()).pictures[0]).toBeUndefined())
})
