import { ApiException, apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { uploadImage } from '@/core/media/upload'
import type { Page } from '@/core/router'
import { isRefusal } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { type CropOptions, cropImage } from '@/ui/media/cropImage'
import type { PictureLimits } from '@/ui/media/encodePicture'
import { type ImageSource, pickImage } from '@/ui/media/pickImage'

export interface PictureFieldState {
  /** What the form saves. The old address stays until a new picture has arrived at the service. */
  readonly url: string
  /** What the form shows: the new picture at once, from the device. */
  readonly shown: string
  /** The new picture, until it has arrived at the service. */
  readonly file: File | undefined
  readonly uploading: boolean
  /** From 0 to 1. */
  readonly progress: number
  /** Why the last choice came to nothing; gone with the next. */
  readonly errorText: string | undefined
}

export interface PictureField {
  readonly state: Watchable<PictureFieldState>
  /** Lets the user pick and crop a picture and sends it; nothing while one is on its way. Never fails. */
  choose(source?: ImageSource): Promise<void>
  /** For saving: waits for what is on its way, or sends what waits, and answers the address. Fails when that fails. */
  settle(): Promise<string>
  /** Another picture: the address of one from a record or a library, empty for none, or one that was picked elsewhere. */
  set(picture: string | File): void
  /** The picture as `set` takes it again, for a form that is kept on the device. */
  read(): string | File
}

export interface PictureFieldOptions {
  readonly url?: string
  /** Without it the whole picture is taken. */
  readonly crop?: CropOptions
  /** How large a picture may come from the gallery. */
  readonly pick?: PictureLimits
  /** Keeps the picture on the device until `settle`. */
  readonly uploadLater?: boolean
  /** Said when it fails without words of the service; left out, the network has words of its own. */
  readonly failure?: string
  /** Said when the phone gives no picture; otherwise the same. */
  readonly pickFailure?: string
  readonly tools?: Partial<typeof TOOLS>
}

const TOOLS = {
  pickImage,
  cropImage,
  uploadImage,
  showSnack: (text: string) => showSnack(text, { error: true }),
  openAddress: (file: File) => URL.createObjectURL(file),
  closeAddress: (address: string) => URL.revokeObjectURL(address),
}

/** One picture of a form, as long as its page lives. */
export function createPictureField(page: Pick<Page, 'alive' | 'onClose'>, options: PictureFieldOptions): PictureField {
  const { url = '', crop, pick, uploadLater = false, failure = '图片上传失败，请重试' } = options
  const { pickFailure = failure } = options
  const tools = { ...TOOLS, ...options.tools }
  const rest = { uploading: false, progress: 0, errorText: undefined }
  const state = stateHolder<PictureFieldState>({ url, shown: url, file: undefined, ...rest })
  let running: Promise<string> | undefined
  let isChoosing = false
  let localAddress = ''
  /** Somebody saves with it: that goes on when the page is left. */
  let isAwaited = false
  const giveUp = new AbortController()
  const dropLocalAddress = () => {
    if (localAddress) tools.closeAddress(localAddress)
    localAddress = ''
  }
  page.onClose(() => {
    if (!isAwaited) giveUp.abort()
    dropLocalAddress()
  })

  const setUrl = (next: string) => {
    running = undefined
    state.set({ url: next, shown: next, file: undefined, ...rest })
    dropLocalAddress()
  }

  async function take(file: File) {
    running = undefined
    dropLocalAddress()
    localAddress = tools.openAddress(file)
    state.patch({ ...rest, shown: localAddress, file })
    if (uploadLater) return
    // whoever saves with it says what went wrong, and the next try sends it again
    await send(file).catch((error) => !isAwaited && state.get().file === file && fail(error, failure))
  }

  /** The picture stays on the screen as it came from the device: drawing it anew from the network would flicker. */
  function send(file: File): Promise<string> {
    state.patch({ uploading: true, progress: 0, errorText: undefined })
    const isOurs = () => running === run
    const onProgress = (progress: number) => isOurs() && state.patch({ progress })
    const run: Promise<string> = tools.uploadImage(file, { onProgress, signal: giveUp.signal }).then(
      (sent) => {
        if (!isOurs()) return state.get().url
        running = undefined
        state.patch({ ...rest, url: sent, file: undefined })
        return sent
      },
      (error) => {
        if (isOurs()) {
          running = undefined
          state.patch(rest)
        }
        throw error
      },
    )
    running = run
    return run
  }

  function fail(error: unknown, words: string) {
    if (!page.alive) return
    setUrl(state.get().url)
    tellFailure(error, words, (errorText) => {
      state.patch({ errorText })
      tools.showSnack(errorText)
    })
  }

  return {
    state,
    set(picture) {
      if (typeof picture === 'string') setUrl(picture)
      else void take(picture)
    },
    read: () => state.get().file ?? state.get().url,
    async choose(source = 'gallery') {
      if (isChoosing || running || !page.alive) return
      isChoosing = true
      try {
        const picked = await tools.pickImage(source, pick)
        const file = picked && crop && page.alive ? await tools.cropImage(picked, crop) : picked
        if (file && page.alive) await take(file)
      } catch (error) {
        fail(error, pickFailure)
      } finally {
        isChoosing = false
      }
    },
    async settle() {
      isAwaited = true
      try {
        const { file, url: sent } = state.get()
        return await (running ?? (file ? send(file) : sent))
      } catch (error) {
        // nothing else was sent yet: whoever saves must not take it for an answer that was lost
        throw isFailureTold(error)
          ? error
          : new ApiException(isRefusal(error) || !options.failure ? apiErrorTextOr(error, failure) : failure)
      } finally {
        isAwaited = false
      }
    },
  }
}
