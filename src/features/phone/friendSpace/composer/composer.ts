import { hasCode } from '@/core/api'
import { asyncHolder, stateHolder } from '@/core/holders'
import { asJsonObject, readRawText } from '@/core/json'
import { uploadImage } from '@/core/media/upload'
import { type Page, router } from '@/core/router'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { fetchFriends } from '@/shared/microChat/api'
import { changeSurely, removeSurely, UnclearAnswerError } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { type ImageSource, pickImage, pickImages } from '@/ui/media/pickImage'
import { deleteSpacePost, publishSpacePost, type SpacePostDraft } from '../api'
import { lastPublished } from '../feed/spaceFeed'
import { chooseStep, findLanded, findPublished, noteSent, readSentPost, type SentPost } from './sentPost'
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
  /** The last post that was sent without a clear answer. */
  readonly unsure?: SentPost
}

export const MOST_PICTURES = 3
/** The limit that the counter shows. The user can type a little more. */
export const USUAL_LETTERS = 300
export const MOST_LETTERS = 330

const LIMITS = { maxWidth: 1800, maxHeight: 1800, quality: 84 }

/** Texts that are being published. If the composer is opened again meanwhile, it doesn't restore them. */
const onTheirWay = new Set<string>()

const failUnclear = (): never => {
  throw new UnclearAnswerError('没有收到结果，请检查网络')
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
  page.onClose(() => {
    for (const { url } of state.get().pictures) tools.closeAddress(url)
  })

  page.onClose(
    state.watch(({ text, pictures, unsure }) => {
      const isEmptied = text.trim() === '' && pictures.length === 0
      if (isEmptied && unsure && !unsure.isPast) state.patch({ unsure: { ...unsure, isPast: true } })
    }),
  )

  const show = (files: readonly File[]): DraftPicture[] => files.map((file) => ({ file, url: tools.openAddress(file) }))

  const write = () => {
    const { text, pictures, unsure, visibility } = state.get()
    if (!text && pictures.length === 0) return undefined
    return writeWithFiles({ text, unsure, visibility, files: pictures.map(({ file }) => file) })
  }
  const kept = keepWork(page, { name: () => 'spacePost', state, write })
  async function restore() {
    const left = await kept.start()
    const fields = asJsonObject(left && (await readWithFiles(left)))
    // if the user has left again, the draft is restored the next time
    if (!fields || !page.alive) return
    const text = readRawText(fields.text)
    if (onTheirWay.has(text)) return kept.update()
    const unsure = readSentPost(fields.unsure)
    // show it at once, without waiting for the service, because the user may already be typing
    const { text: typed, pictures: picked } = state.get()
    const files = (Array.isArray(fields.files) ? fields.files : []).filter((file) => file instanceof File)
    const pictures = [...show(files), ...picked].slice(0, MOST_PICTURES)
    state.patch({
      text: [text, typed].filter(Boolean).join('\n'),
      pictures,
      unsure,
      visibility: readVisibility(fields.visibility),
    })

    // if the service can't be asked now, `publish` asks it again
    const published = unsure && (await findPublished(unsure).catch(() => undefined))
    const now = state.get()
    const isUntouched = now.unsure === unsure && now.pictures === pictures && !now.publishing
    if (!page.alive || !isUntouched || published?.text.trim() !== now.text.trim()) return
    for (const { url } of pictures) tools.closeAddress(url)
    state.patch({ text: '', pictures: [], unsure: undefined })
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

  /** Publishes the draft, unless it has already arrived. An older version that has arrived is deleted first. */
  async function send(draft: SpacePostDraft) {
    const { unsure } = state.get()
    const last = unsure && (await findLanded(unsure).catch(failUnclear))
    const step = chooseStep(unsure, last !== undefined, draft)
    if (step === 'nothing') return
    if (step === 'replace' && last) await deletion(last.id)
    const sent = noteSent(draft)
    state.patch({ unsure: sent })
    kept.update()
    // `unsure` stays even after a refusal: the browser may have repeated the request by itself, so the first one may
    // have arrived.
    await changeSurely(
      () => publishSpacePost(draft),
      () => findPublished(sent),
    ).catch((error) => {
      if (hasCode(error, 504)) state.patch({ unsure: { ...sent, lostAt: Date.now() } })
      throw error
    })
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
      onTheirWay.add(now.text)
      try {
        const images: string[] = []
        for (const { file } of now.pictures) images.push(await upload(file))
        const visibleAgentIds = visibleIdsOf(now.visibility)
        const draft = { content: now.text.trim(), images, ...(visibleAgentIds && { visibleAgentIds }) }
        await send(draft)
        await kept.forget()
        showToast('动态发布成功')
        lastPublished.set(Date.now())
        if (page.alive) tools.leave(page)
      } catch (error) {
        tellFailure(error, '发布失败，请检查网络后重试', showToast)
      } finally {
        onTheirWay.delete(now.text)
        state.patch({ publishing: false })
      }
    },
  }
}

export type Composer = ReturnType<typeof createComposer>
