import { asyncHolder, stateHolder } from '@/core/holders'
import { asJsonObject, readRawText } from '@/core/json'
import { uploadImage } from '@/core/media/upload'
import { type Page, router } from '@/core/router'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { fetchFriends } from '@/shared/microChat/api'
import { createRepeatable, type OpenRequest, removeSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { type ImageSource, pickImage, pickImages } from '@/ui/media/pickImage'
import { deleteSpacePost, publishSpacePost } from '../api'
import { lastPublished } from '../feed/spaceFeed'
import type { SpacePost } from '../spacePost'
import { draftIn, findPublished } from './sentPost'
import { EVERYBODY, readVisibility, type Visibility, visibleIdsOf } from './visibility'

export interface DraftPicture {
  readonly file: File
  /** A blob URL, which is revoked when the page is closed. */
  readonly url: string
}

interface ComposerState {
  readonly text: string
  readonly pictures: readonly DraftPicture[]
  readonly visibility: Visibility
  readonly picking: boolean
  readonly publishing: boolean
}

export const MOST_PICTURES = 3
/** The limit that the counter shows. The user can type a little more. */
export const USUAL_LETTERS = 300
export const MOST_LETTERS = 330

const LIMITS = { maxWidth: 1800, maxHeight: 1800, quality: 84 }

/**
 * The post that is being published. A composer that is opened meanwhile waits for it, because it would otherwise
 * restore the post as unsent.
 */
let publication: Promise<unknown> = Promise.resolve()

const TOOLS = {
  pick: async (source: ImageSource): Promise<readonly File[]> => {
    if (source === 'gallery') return pickImages(LIMITS)
    const photo = await pickImage('camera', LIMITS)
    return photo ? [photo] : []
  },
  upload: (file: File) => uploadImage(file),
  openAddress: (file: File) => URL.createObjectURL(file),
  closeAddress: (url: string) => URL.revokeObjectURL(url),
  /** After a reload there may be no page below. Then this opens the list of posts. */
  leave: (page: Pick<Page, 'close'>) => (router.canPop() ? page.close(true) : router.replace('/dezIVDynamic')),
}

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
  /** The URLs of uploaded pictures, so that they aren't uploaded again after a failure. */
  const addresses = new Map<File, string>()
  const deletion = removeSurely(deleteSpacePost)
  const publications = createRepeatable<SpacePost | undefined>()
  page.onClose(() => {
    for (const { url } of state.get().pictures) tools.closeAddress(url)
  })

  page.onClose(
    state.watch(({ text, pictures }) => {
      // the next text is a new post
      if (text.trim() === '' && pictures.length === 0) publications.forget()
    }),
  )

  const show = (files: readonly File[]): DraftPicture[] => files.map((file) => ({ file, url: tools.openAddress(file) }))

  const write = () => {
    const { text, pictures, visibility } = state.get()
    if (!text && pictures.length === 0) return undefined
    const files = pictures.map(({ file }) => file)
    return writeWithFiles({ text, sent: publications.findOpen(), visibility, files })
  }
  const kept = keepWork(page, { name: () => 'spacePost', state, write })
  publications.onChange(kept.update)
  async function restore() {
    await publication
    const left = await kept.start()
    const fields = asJsonObject(left && (await readWithFiles(left)))
    // if the user has left again, the draft is restored the next time
    if (!fields || !page.alive) return
    const text = readRawText(fields.text)
    // show it at once, without waiting for the service, because the user may already be typing
    const { text: typed, pictures: picked } = state.get()
    const files = (Array.isArray(fields.files) ? fields.files : []).filter((file) => file instanceof File)
    const pictures = [...show(files), ...picked].slice(0, MOST_PICTURES)
    state.patch({
      text: [text, typed].filter(Boolean).join('\n'),
      pictures,
      visibility: readVisibility(fields.visibility),
    })
    const sent = fields.sent as OpenRequest | undefined
    if (!sent) return
    publications.resume(sent, () => publishSpacePost(draftIn(sent)), findPublished)

    // if the service can't be asked now, `publish` asks it again
    const published = await findPublished(sent).catch(() => undefined)
    const now = state.get()
    const isUntouched = publications.findOpen()?.id === sent.id && now.pictures === pictures && !now.publishing
    if (!page.alive || !isUntouched || published?.text.trim() !== now.text.trim()) return
    for (const { url } of pictures) tools.closeAddress(url)
    state.patch({ text: '', pictures: [] })
    kept.update()
    showToast('动态发布成功')
  }
  void restore()

  /**
   * Removes agents that are no longer friends from the visibility. If the friends can't be loaded, it stays unchanged.
   */
  async function loadFriends() {
    await friends.refresh()
    const { value } = friends.state.get()
    if (!value) return
    const { mode, chosenIds } = state.get().visibility
    const known = new Set(value.map(({ agentId }) => agentId))
    state.patch({ visibility: { mode, chosenIds: chosenIds.filter((id) => known.has(id)) } })
  }
  void loadFriends()

  /** Loads the friends again if that has failed before. */
  async function findFriends() {
    if (!friends.state.get().value) await loadFriends()
    const { value = [], error } = friends.state.get()
    if (error && page.alive) tellFailure(error, '获取联系人列表失败', showToast)
    return value
  }

  async function upload(file: File): Promise<string> {
    const url = addresses.get(file) ?? (await tools.upload(file))
    addresses.set(file, url)
    return url
  }

  async function deliver({ text, pictures, visibility }: ComposerState) {
    const images: string[] = []
    for (const { file } of pictures) images.push(await upload(file))
    const visibleAgentIds = visibleIdsOf(visibility)
    const draft = { content: text.trim(), images, ...(visibleAgentIds && { visibleAgentIds }) }
    const key = JSON.stringify(draft)
    // posts can't be changed: if an older version has arrived although its answer got lost, it is deleted
    const replace = async (last?: SpacePost) => {
      if (last) await deletion(last.id)
      return undefined
    }
    await publications.save(key, replace, () => publishSpacePost(draft), findPublished)
  }

  return {
    state,
    friends: friends.state,
    findFriends,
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
        state.patch({ pictures: [...pictures, ...show(files.slice(0, room))] })
        if (files.length > room) showToast(`最多只能添加 ${MOST_PICTURES} 张，已自动保留前 ${room} 张`)
      } catch (error) {
        tellFailure(error, source === 'camera' ? '拍照失败' : '选择图片失败', showToast)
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

    /** Continues after the page was closed, and tells the user the outcome. */
    async publish() {
      const now = state.get()
      if (!this.canPublish(now)) return
      state.patch({ publishing: true })
      try {
        const delivery = deliver(now)
        publication = delivery.then(kept.forget, kept.update)
        await delivery
        showToast('动态发布成功')
        lastPublished.set(Date.now())
        if (page.alive) tools.leave(page)
      } catch (error) {
        tellFailure(error, '发布失败，请检查网络后重试', showToast)
      } finally {
        state.patch({ publishing: false })
      }
    },
  }
}

export type Composer = ReturnType<typeof createComposer>
