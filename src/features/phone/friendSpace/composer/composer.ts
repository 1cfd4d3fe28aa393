import { asyncHolder, stateHolder } from '@/core/holders'
import { asJsonObject, parseJson, readInt, readRawText } from '@/core/json'
import { uploadImage } from '@/core/media/upload'
import { type Page, router } from '@/core/router'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { keepWork } from '@/shared/keptWork'
import { fetchFriends } from '@/shared/microChat/api'
import { createRepeatable } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { type ImageSource, pickImage, pickImages } from '@/ui/media/pickImage'
import { fetchSpaceFeed, publishSpacePost } from '../api'
import { lastPublished } from '../feed/spaceFeed'
import { type Visibility, visibleIdsOf } from './visibility'

export interface DraftPicture {
  readonly file: File
  /** From the device, for as long as the page lives. */
  readonly url: string
}

interface ComposerState {
  readonly text: string
  readonly pictures: readonly DraftPicture[]
  readonly visibility: Visibility
  readonly picking: boolean
  readonly publishing: boolean
  /** When the post went out, by the service's clock; while that is on its way. */
  readonly sentAt?: number
}

export const MOST_PICTURES = 3
/** What the counter shows; a little more can be typed. */
export const USUAL_LETTERS = 300
export const MOST_LETTERS = 330

const LIMITS = { maxWidth: 1800, maxHeight: 1800, quality: 84 }
const EVERYBODY: Visibility = { mode: 'all', chosenIds: [] }

/** Texts that are being published: nobody who opens the composer again meanwhile finds them there. */
const onTheirWay = new Set<string>()

/** Whether it is there although nobody said so. */
async function isPublished(content: string, imageCount: number, since: number): Promise<boolean> {
  const newest = await fetchSpaceFeed()
  return newest.some(
    ({ isMine, text, images, createdAt }) =>
      isMine &&
      text.trim() === content &&
      images.length === imageCount &&
      (createdAt?.getTime() ?? 0) > since - CLOCK_ERROR_MS,
  )
}

const TOOLS = {
  pick: async (source: ImageSource): Promise<readonly File[]> => {
    if (source === 'gallery') return pickImages(LIMITS)
    const photo = await pickImage('camera', LIMITS)
    return photo ? [photo] : []
  },
  upload: (file: File) => uploadImage(file),
  openAddress: (file: File) => URL.createObjectURL(file),
  closeAddress: (url: string) => URL.revokeObjectURL(url),
  /** After a reload nothing lies below: then the post is shown all the same. */
  leave: (page: Pick<Page, 'close'>) => (router.canPop() ? page.close(true) : router.replace('/dezIVDynamic')),
}

/** A new post of the user: words, pictures in their order, and who sees it. */
export function createComposer(page: Pick<Page, 'alive' | 'onClose' | 'close'>, own: Partial<typeof TOOLS> = {}) {
  const tools = { ...TOOLS, ...own }
  const state = stateHolder<ComposerState>({
    text: '',
    pictures: [],
    visibility: EVERYBODY,
    picking: false,
    publishing: false,
  })
  const friends = asyncHolder(fetchFriends)
  /** What has arrived already needn't go up again after a failure. */
  const addresses = new Map<File, string>()
  const posts = createRepeatable<unknown>()
  page.onClose(() => {
    for (const { url } of state.get().pictures) tools.closeAddress(url)
  })

  /** With what tells whether it was published when the app ended in the middle of that. */
  const write = () => {
    const { text, pictures, sentAt } = state.get()
    return text ? JSON.stringify({ text, imageCount: pictures.length, sentAt }) : undefined
  }
  const kept = keepWork(page, { name: () => 'spacePost', state, write })
  async function restore() {
    const left = await kept.start()
    const fields = asJsonObject(left && parseJson(left))
    if (!fields) return
    const text = readRawText(fields.text)
    const sentAt = readInt(fields.sentAt)
    const isDone = sentAt > 0 && (await isPublished(text.trim(), readInt(fields.imageCount), sentAt).catch(() => false))
    if (!isDone && page.alive && !state.get().text && !onTheirWay.has(text)) state.patch({ text })
    else kept.update()
  }
  void restore()

  async function loadFriends() {
    await friends.refresh()
    const { value, error } = friends.state.get()
    const { mode, chosenIds } = state.get().visibility
    const known = new Set(value?.map(({ agentId }) => agentId))
    if (error) state.patch({ visibility: EVERYBODY })
    else state.patch({ visibility: { mode, chosenIds: chosenIds.filter((id) => known.has(id)) } })
  }
  void loadFriends()

  async function upload(file: File): Promise<string> {
    const url = addresses.get(file) ?? (await tools.upload(file))
    addresses.set(file, url)
    return url
  }

  return {
    state,
    friends: friends.state,
    addresses,

    canPublish: ({ text, pictures, picking, publishing }: ComposerState): boolean =>
      !picking && !publishing && (text.trim() !== '' || pictures.length > 0),

    async addPictures(source: ImageSource) {
      if (state.get().picking) return
      state.patch({ picking: true })
      try {
        const files = await tools.pick(source)
        if (!page.alive) return
        const { pictures } = state.get()
        const room = MOST_PICTURES - pictures.length
        const added = files.slice(0, room).map((file) => ({ file, url: tools.openAddress(file) }))
        state.patch({ pictures: [...pictures, ...added] })
        if (files.length > room) showToast(`最多只能添加 ${MOST_PICTURES} 张，已自动保留前 ${room} 张`)
      } catch (error) {
        console.debug(error)
        showToast(source === 'camera' ? '拍照失败' : '选择图片失败')
      } finally {
        state.patch({ picking: false })
      }
    },
    removePicture({ url }: DraftPicture) {
      tools.closeAddress(url)
      state.set((now) => ({ ...now, pictures: now.pictures.filter((picture) => picture.url !== url) }))
    },
    movePicture(from: number, to: number) {
      const pictures = [...state.get().pictures]
      pictures.splice(to, 0, ...pictures.splice(from, 1))
      state.patch({ pictures })
    },

    /** Goes on when the page is left, and says how it ended. */
    async publish() {
      const now = state.get()
      if (!this.canPublish(now)) return
      state.patch({ publishing: true })
      onTheirWay.add(now.text)
      try {
        const images: string[] = []
        for (const { file } of now.pictures) images.push(await upload(file))
        const visibleAgentIds = visibleIdsOf(now.visibility)
        const draft = { content: now.text.trim(), images, ...(visibleAgentIds && { visibleAgentIds }) }
        const sentAt = serviceTime()
        state.patch({ sentAt })
        kept.update()
        await posts.run(
          JSON.stringify(draft),
          () => publishSpacePost(draft),
          () => isPublished(draft.content, images.length, sentAt),
        )
        await kept.forget()
        showToast('动态发布成功')
        lastPublished.set(Date.now())
        if (page.alive) tools.leave(page)
      } catch (error) {
        tellFailure(error, '发布失败，请检查网络后重试', showToast)
      } finally {
        onTheirWay.delete(now.text)
        state.patch({ publishing: false, sentAt: undefined })
      }
    },
  }
}

export type Composer = ReturnType<typeof createComposer>
