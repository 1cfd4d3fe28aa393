import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { createPictureField, type PictureField, type PictureFieldOptions } from '@/shared/pictureField'
import { showToast, tellFailure } from '@/ui/feedback'
import { type CropOptions, type CropRatio, cropImage } from '@/ui/media/cropImage'
import { type ImageSource, pickImage, pickImages } from '@/ui/media/pickImage'
import type { Fault, FaultyPart } from './draftChecks'
import { type FriendAgentDraft, type FriendAgentWork, LIMITS } from './friendAgentDraft'

const PICK = { maxWidth: 2400, maxHeight: 2400, quality: 92 }
const CROPS: Readonly<Record<'avatar' | 'background', CropOptions>> = {
  avatar: { title: '裁剪头像', ratios: [1], round: true, maxWidth: 800, maxHeight: 800, quality: 90 },
  background: { title: '裁剪主页背景', ratios: [16 / 9], maxWidth: 1920, maxHeight: 1080, quality: 88 },
}
const FEATURED = { title: '裁剪精选图片', maxWidth: 1600, maxHeight: 1600, quality: 88 }

export interface FeaturedPicture {
  readonly key: number
  /** The id that the service has given it, or empty for a new picture. */
  readonly id: string
  readonly field: PictureField
}

export interface FormTools {
  /** Returns no files if the user cancels. */
  readonly pick: (source: ImageSource, many: boolean) => Promise<readonly File[]>
  readonly crop: (file: File, options: CropOptions) => Promise<File | undefined>
  readonly fields?: PictureFieldOptions['tools']
}

const TOOLS: FormTools = {
  async pick(source, many) {
    if (many && source === 'gallery') return pickImages(PICK)
    const file = await pickImage(source, PICK)
    return file ? [file] : []
  },
  crop: cropImage,
}

interface FormOptions {
  readonly first: FriendAgentDraft
  /** The aspect ratios that the user can choose for featured pictures. */
  readonly ratios: readonly [CropRatio, ...CropRatio[]]
  readonly tools?: FormTools
}

/** The form for creating and for editing an agent. Pictures are only uploaded by `settle`. */
export function createFriendAgentForm(
  page: Pick<Page, 'alive' | 'onClose'>,
  { first, ratios, tools = TOOLS }: FormOptions,
) {
  const texts = stateHolder(first)
  const newTag = stateHolder('')
  const picking = stateHolder(false)
  const featured = stateHolder<readonly FeaturedPicture[]>([])
  const faulty = stateHolder<{ readonly part: FaultyPart } | undefined>(undefined)
  const openField = () => createPictureField(page, { uploadLater: true, tools: tools.fields })
  const pictures = { avatar: openField(), background: openField() }
  let lastKey = 0
  const feature = (picture: string | File, id = ''): FeaturedPicture => {
    const field = openField()
    field.set(picture)
    return { key: ++lastKey, id, field }
  }

  const fields = () => [pictures.avatar, pictures.background, ...featured.get().map(({ field }) => field)]

  /** Doesn't contain pictures that weren't uploaded yet. */
  const read = (): FriendAgentDraft => ({
    ...texts.get(),
    avatarUrl: pictures.avatar.state.get().url,
    backgroundUrl: pictures.background.state.get().url,
    featured: featured
      .get()
      .map(({ id, field }) => ({ id, url: field.state.get().url }))
      .filter(({ url }) => url !== ''),
  })

  /** Also contains pictures that weren't uploaded yet. This is stored on the device. */
  const readWork = (): FriendAgentWork => ({
    ...texts.get(),
    avatarUrl: pictures.avatar.read(),
    backgroundUrl: pictures.background.read(),
    featured: featured.get().map(({ id, field }) => ({ id, url: field.read() })),
  })

  function patch(fields: Partial<FriendAgentWork>) {
    // fields of stored work can be undefined, but those of the form can't
    texts.patch(Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)))
    if (fields.avatarUrl !== undefined) pictures.avatar.set(fields.avatarUrl)
    if (fields.backgroundUrl !== undefined) pictures.background.set(fields.backgroundUrl)
    // the device may have lost a stored picture
    if (fields.featured) featured.set(fields.featured.filter(({ url }) => url).map(({ id, url }) => feature(url, id)))
  }
  patch(first)

  /** Only one picture can be chosen at a time, because the cropper fills the screen. */
  async function choose(work: () => Promise<void>, failure: string) {
    if (picking.get()) return
    picking.set(true)
    try {
      await work()
    } catch (error) {
      if (page.alive) tellFailure(error, failure, showToast)
    } finally {
      picking.set(false)
    }
  }

  return {
    texts: texts as Watchable<FriendAgentDraft>,
    /** Changes with everything that the user writes or chooses. */
    changes: derivedHolder<object>(
      () => [texts.get(), pictures.avatar.state.get(), pictures.background.state.get(), featured.get()],
      [texts, pictures.avatar.state, pictures.background.state, featured],
    ),
    pictures,
    featured: featured as Watchable<readonly FeaturedPicture[]>,
    /** True while the user picks or crops a picture. */
    picking: picking as Watchable<boolean>,
    read,
    readWork,
    patch,

    choosePicture: (role: keyof typeof pictures, source: ImageSource) =>
      choose(async () => {
        const [picked] = await tools.pick(source, false)
        const file = picked && page.alive && (await tools.crop(picked, CROPS[role]))
        if (file && page.alive) pictures[role].set(file)
      }, '选择图片失败'),

    addFeatured: (source: ImageSource) =>
      choose(async () => {
        const room = LIMITS.pictures - featured.get().length
        if (room <= 0) return showToast(`精选图片最多只能上传 ${LIMITS.pictures} 张`)
        const files = await tools.pick(source, true)
        for (const picked of files.slice(0, room)) {
          if (!page.alive) return
          const file = await tools.crop(picked, { ...FEATURED, ratios })
          if (!file || !page.alive) continue
          featured.set((all) => [...all, feature(file)])
        }
        if (files.length > room) showToast(`最多只能添加 ${LIMITS.pictures} 张，已保留前 ${room} 张`)
      }, '添加精选图片失败'),
    removeFeatured: (key: number) => featured.set((all) => all.filter((picture) => picture.key !== key)),
    moveFeatured(from: number, to: number) {
      const all = [...featured.get()]
      all.splice(to, 0, ...all.splice(from, 1))
      featured.set(all)
    },

    /** The section that the user has to fix. The page scrolls to it. */
    faulty: faulty as Watchable<{ readonly part: FaultyPart } | undefined>,
    tellFault({ text, part }: Fault): undefined {
      showToast(text)
      faulty.set({ part })
    },

    newTag,
    /** Also call this before saving, because the user may not have added the typed tag yet. */
    addTag() {
      const tag = newTag.get().trim()
      const { tags } = texts.get()
      if (!tag) return
      if (tags.includes(tag)) return showToast('标签已存在')
      if (tags.length >= LIMITS.tags) return showToast(`最多只能添加 ${LIMITS.tags} 个标签`)
      texts.patch({ tags: [...tags, tag] })
      newTag.set('')
    },
    /** Takes the position, because old agents can have the same tag twice. */
    removeTag: (place: number) => texts.patch({ tags: texts.get().tags.filter((_, at) => at !== place) }),

    isUploading: () => fields().some((field) => field.state.get().uploading),
    /** Uploads all new pictures and returns the whole form. Rejects if an upload fails. */
    async settle(): Promise<FriendAgentDraft> {
      await Promise.all(fields().map((field) => field.settle()))
      return read()
    },
  }
}

export type FriendAgentForm = ReturnType<typeof createFriendAgentForm>
