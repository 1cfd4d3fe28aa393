import { failureKindOf } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, readRawText } from '@/core/json'
import type { Page } from '@/core/router'
import { pickFile } from '@/platform/pickFile'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { createRepeatable, removeSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { cutGraphemes } from '@/ui/text/graphemes'
import { deleteSticker, fetchStickerHome, type StickerTexts, uploadSticker } from '../api'

export interface StickerForm extends StickerTexts {
  readonly file: File | undefined
  /** An object URL of the chosen file. */
  readonly preview: string
  readonly isUploading: boolean
}

const ENDINGS = ['png', 'jpg', 'jpeg', 'gif', 'webp']

const endingOf = (fileName: string): string => (/\.([^.]*)$/.exec(fileName)?.[1] ?? '').trim().toLowerCase()

export const LONGEST_NAME = 30

/** The default name of a sticker. It is cut, because names of screenshots are often longer than allowed. */
export function nameOfFile(fileName: string): string {
  const end = fileName.lastIndexOf('.')
  return cutGraphemes((end > 0 ? fileName.slice(0, end) : fileName).trim(), LONGEST_NAME) || '我的表情'
}

const FAILURES: Readonly<Record<string, string>> = { timeout: '上传超时，请稍后重试', connection: '网络连接失败' }

/** The form that makes a sticker from a picture. */
export function createStickerUpload(page: Page) {
  const form = stateHolder<StickerForm>({
    file: undefined,
    preview: '',
    name: '',
    description: '',
    tags: '',
    aiEnabled: true,
    isUploading: false,
  })
  const findOwn = () =>
    fetchStickerHome().then(
      ({ mine }) => new Set(mine.map(({ id }) => id)),
      () => undefined,
    )
  /** Ids of the stickers before the upload. After a lost answer, a new one shows that the upload has succeeded. */
  let known = findOwn()

  const forgetPreview = () => URL.revokeObjectURL(form.get().preview)
  page.onClose(forgetPreview)

  let isDone = false
  /**
   * Stores nothing during an upload, which has probably succeeded by the next start: the form must not offer it again.
   */
  function write() {
    const { file, name, description, tags, aiEnabled, isUploading } = form.get()
    if (isDone || isUploading || !(file || name || description || tags)) return undefined
    return writeWithFiles({ file, name, description, tags, aiEnabled })
  }
  const kept = keepWork(page, { name: () => 'sticker', state: form, write })
  async function restore() {
    const left = await kept.start()
    const fields = asJsonObject(left && (await readWithFiles(left)))
    const { file, name, description, tags } = form.get()
    if (!fields || !page.alive || file || name || description || tags) return
    form.patch({
      ...(fields.file instanceof File && { file: fields.file, preview: URL.createObjectURL(fields.file) }),
      name: readRawText(fields.name),
      description: readRawText(fields.description),
      tags: readRawText(fields.tags),
      aiEnabled: fields.aiEnabled !== false,
    })
  }
  void restore()

  async function findArrived(name: string): Promise<string | undefined> {
    const before = await known
    return before && (await fetchStickerHome()).mine.find((made) => made.name === name && !before.has(made.id))?.id
  }

  const uploads = createRepeatable<string>()
  const remove = removeSurely(deleteSticker)
  async function upload(file: File, texts: StickerTexts) {
    const key = JSON.stringify([texts, file.name, file.size, file.lastModified])
    if (!uploads.findOpen()) known = known.then((ids) => ids ?? findOwn())
    // if this was still loading during the upload, it could already contain the new sticker
    await known
    // the service can't change a sticker: if an earlier upload has arrived after all and the user has changed the form
    // since, that sticker is deleted
    await uploads.settle(key, async (earlier) => {
      await remove(earlier)
      return earlier
    })
    await uploads.run(
      key,
      async () => {
        await uploadSticker(file, texts)
        return texts.name
      },
      () => findArrived(texts.name),
    )
  }

  return {
    form: form as Watchable<StickerForm>,
    change: (change: Partial<StickerTexts>) => form.patch(change),
    async pick(): Promise<void> {
      if (form.get().isUploading) return
      try {
        const file = await pickFile({ accept: 'image/*' })
        if (!file || !page.alive) return
        if (!ENDINGS.includes(endingOf(file.name))) return showToast('仅支持 PNG、JPG、JPEG、GIF、WEBP')
        forgetPreview()
        const name = form.get().name.trim() ? form.get().name : nameOfFile(file.name)
        form.patch({ file, preview: URL.createObjectURL(file), name })
      } catch (error) {
        if (page.alive) tellFailure(error, '选择图片失败，请重试', showToast)
      }
    },
    /** Uploads the sticker, then closes the page with `true`. */
    async submit(): Promise<void> {
      const { file, name, description, tags, aiEnabled, isUploading } = form.get()
      if (isUploading) return
      if (!file) return showToast('请先选择一个表情图片')
      if (!name.trim()) return showToast('请输入表情名称')
      form.patch({ isUploading: true })
      const texts = { name: name.trim(), description: description.trim(), tags: tags.trim(), aiEnabled }
      try {
        await upload(file, texts)
        isDone = true
        void kept.update()
        showToast('已添加到我的表情')
        if (page.alive) page.close(true)
      } catch (error) {
        const words = FAILURES[failureKindOf(error) ?? '']
        if (words) showToast(words)
        else tellFailure(error, '添加表情失败，请稍后重试', showToast)
      } finally {
        form.patch({ isUploading: false })
      }
    },
  }
}
