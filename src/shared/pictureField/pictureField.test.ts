/*
 * Tests the picture field with fake tools, so that no gallery, crop dialog or network is needed.
 * `open` builds a field whose uploads stay pending until a test finishes or refuses them by index,
 * which lets the tests look at the state in the middle of an upload. They cover failures, retries,
 * saving and leaving the page.
 */
import { expect, test } from 'vitest'
import { RequestFailure } from '@/core/api'
import { snackSlot } from '@/ui/feedback/slots'
import { createPictureField, type PictureFieldOptions } from './pictureField'

const file = new File(['pixels'], 'a.jpg')

/**
 * `uploads` gets an entry for each call of the fake `uploadImage`. Tools in `options` win over the
 * fakes, because they are spread last.
 */
function open(options: Partial<PictureFieldOptions> = {}) {
  const uploads: { finish(url: string): void; refuse(error: Error): void; signal?: AbortSignal }[] = []
  const said: string[] = []
  let retry: (() => void) | undefined
  let close = () => {}
  // Keeps only the latest listener, which is enough because the field registers just one.
  const page = { alive: true, onClose: (listener: () => void) => (close = listener) }
  const field = createPictureField(page as never, {
    url: 'old.jpg',
    crop: { title: '裁剪头像', ratios: [1] },
    ...options,
    tools: {
      pickImage: async () => file,
      cropImage: async () => file,
      uploadImage: (_, { signal } = {}) =>
        new Promise((finish, refuse) => void uploads.push({ finish, refuse, signal })),
      showSnack(text, again) {
        said.push(text)
        retry = again
      },
      openAddress: () => 'blob:new',
      closeAddress: () => {},
      ...options.tools,
    },
  })
  // Clears `alive` before calling the listener, so that a refusal after this meets a page that is
  // already closed.
  const leave = () => {
    page.alive = false
    close()
  }
  return { field, uploads, said, leave, retry: () => retry?.(), read: () => field.state.get() }
}

/**
 * Waits for a timer, which fires after the pending promise steps. By then `choose` has passed the
 * fake picking and cropping and has started the upload.
 */
const turn = () => new Promise((done) => setTimeout(done))

test('a new picture is shown at once, and saving waits for its upload', async () => {
  const { field, uploads, read } = open()
  void field.choose()
  await turn()
  expect(read()).toMatchObject({ url: 'old.jpg', shown: 'blob:new', uploading: true })
  // Ignored, because the first choice is still in progress. The single upload below proves it.
  void field.choose()
  const saved = field.settle()
  await turn()
  expect(uploads).toHaveLength(1)
  uploads[0]?.finish('new.jpg')
  expect(await saved).toBe('new.jpg')
  expect(read()).toMatchObject({ url: 'new.jpg', uploading: false })
})

test('a failed upload shows an error and the old picture, and can be repeated', async () => {
  const { field, uploads, said, read, retry } = open({ failure: '头像上传失败' })
  const chosen = field.choose()
  await turn()
  uploads[0]?.refuse(new Error('connection'))
  await chosen
  expect(read()).toMatchObject({ url: 'old.jpg', shown: 'old.jpg', uploading: false, errorText: '头像上传失败' })
  expect(said).toEqual(['头像上传失败'])
  expect(await field.settle()).toBe('old.jpg')
  // Needs no `turn` before the next line: the retry skips picking and cropping and calls
  // `uploadImage` synchronously.
  retry()
  uploads[1]?.finish('new.jpg')
  expect(await field.settle()).toBe('new.jpg')
  // The error text is gone after the successful upload, so the old button does nothing and the
  // count stays at 2.
  retry()
  expect(uploads).toHaveLength(2)
})

test('the button that uploads a picture again disappears with its page, as it would do nothing elsewhere', async () => {
  const listeners: (() => void)[] = []
  const onClose = (listener: () => void) => {
    listeners.push(listener)
    return () => {}
  }
  const uploadImage = () => Promise.reject(new Error('connection'))
  const tools = { pickImage: async () => file, uploadImage, openAddress: () => 'blob:new', closeAddress: () => {} }
  // No `showSnack` is passed here, so the real one fills `snackSlot`.
  await createPictureField({ alive: true, onClose }, { tools }).choose()
  expect(snackSlot.get()?.action?.label).toBe('重试')
  for (const close of listeners) close()
  expect(snackSlot.get()).toBeUndefined()
})

test('with uploadLater, a picture is uploaded when it is saved, and kept for the next try if that fails', async () => {
  const { field, uploads, read } = open({ uploadLater: true })
  await field.choose()
  expect([uploads.length, read().shown]).toEqual([0, 'blob:new'])
  const failing = field.settle()
  uploads[0]?.refuse(new RequestFailure('timeout'))
  await expect(failing).rejects.toThrow('请求超时')
  const saved = field.settle()
  uploads[1]?.finish('new.jpg')
  // The second `settle` finds no file left and returns the stored URL without a third upload.
  expect([await saved, await field.settle(), uploads.length]).toEqual(['new.jpg', 'new.jpg', 2])
})

test('an upload that fails during saving shows only one error, and is repeated with the next save', async () => {
  const { field, uploads, said, read } = open()
  void field.choose()
  await turn()
  // Joins the running upload instead of starting one. While it waits, the field leaves the error
  // to it and keeps the file.
  const failing = field.settle()
  uploads[0]?.refuse(new RequestFailure('timeout'))
  await expect(failing).rejects.toThrow('请求超时')
  await turn()
  expect([said, read().shown]).toEqual([[], 'blob:new'])
  const saved = field.settle()
  uploads[1]?.finish('new.jpg')
  expect(await saved).toBe('new.jpg')
})

test('leaving the page cancels the upload without a message, and a cancelled crop changes nothing', async () => {
  const { field, uploads, said, leave, read } = open()
  const chosen = field.choose()
  await turn()
  leave()
  expect(uploads[0]?.signal?.aborted).toBe(true)
  // The fake doesn't react to the signal, so the test refuses the upload itself. The field stays
  // silent because the page is closed.
  uploads[0]?.refuse(new Error('cancelled'))
  await chosen
  expect(said).toEqual([])
  const second = open({ tools: { cropImage: async () => undefined } })
  const before = second.read()
  await second.field.choose()
  expect(second.read()).toEqual(before)
  expect(read().url).toBe('old.jpg')
})
