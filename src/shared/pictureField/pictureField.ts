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
  /** The URL that the form saves. It stays the old one until a new picture was uploaded. */
  readonly url: string
  /** The URL that the form shows. For a new picture, this is a local one, so that it appears at once. */
  readonly shown: string
  /** The new picture, until it was uploaded. */
  readonly file: File | undefined
  readonly uploading: boolean
  /** From 0 to 1. */
  readonly progress: number
  /** Why the last choice has failed. The next choice clears it. */
  readonly errorText: string | undefined
}

export interface PictureField {
  readonly state: Watchable<PictureFieldState>
  /** Lets the user pick and crop a picture, and uploads it. Does nothing during an upload. Never rejects. */
  choose(source?: ImageSource): Promise<void>
  /**
   * Call this before saving the form. Finishes or starts the upload, if there is a new picture, and returns the URL.
   * Rejects if the upload fails.
   */
  settle(): Promise<string>
  /** Sets another picture: a URL, an empty text for none, or a file that was picked elsewhere. */
  set(picture: string | File): void
  /** Returns the picture as `set` accepts it, for forms that are stored on the device. */
  read(): string | File
}

export interface PictureFieldOptions {
  readonly url?: string
  /** Without this, the picture isn't cropped. */
  readonly crop?: CropOptions
  /** The maximum size of the picked picture. */
  readonly pick?: PictureLimits
  /** Keeps the picture on the device until `settle`. */
  readonly uploadLater?: boolean
  /**
   * The message after a failure, unless the service has sent its own. Without this, network errors have their own
   * messages.
   */
  readonly failure?: string
  /** The message if no picture could be picked. By default the same as `failure`. */
  readonly pickFailure?: string
  readonly tools?: Partial<typeof TOOLS>
}

const TOOLS = {
  pickImage,
  cropImage,
  uploadImage,
  /**
   * `retry` uploads the same picture again, so that the user doesn't have to pick and crop it a second time. This is
   * only possible while `page` is open.
   */
  showSnack: (text: string, retry?: () => void, page?: Pick<Page, 'onClose'>) =>
    showSnack(text, { error: true, ...(retry && { seconds: 8, action: { label: '重试', onTap: retry }, page }) }),
  openAddress: (file: File) => URL.createObjectURL(file),
  closeAddress: (address: string) => URL.revokeObjectURL(address),
}

/** A picture of a form, with its upload. */
export function createPictureField(page: Pick<Page, 'alive' | 'onClose'>, options: PictureFieldOptions): PictureField {
  const { url = '', crop, pick, uploadLater = false, failure = '图片上传失败，请重试' } = options
  const { pickFailure = failure } = options
  const tools = { ...TOOLS, ...options.tools }
  const rest = { uploading: false, progress: 0, errorText: undefined }
  const state = stateHolder<PictureFieldState>({ url, shown: url, file: undefined, ...rest })
  let running: Promise<string> | undefined
  let isChoosing = false
  let localAddress = ''
  /** True while the form is being saved. The upload then continues after the page is closed. */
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
    // while the form is being saved, `settle` reports the error. The next try uploads the picture again
    await send(file).catch((error) => !isAwaited && state.get().file === file && fail(error, failure, file))
  }

  /** `shown` stays the local URL, because loading the uploaded picture would make it flicker. */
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

  function fail(error: unknown, words: string, file?: File) {
    if (!page.alive) return
    setUrl(state.get().url)
    tellFailure(error, words, (errorText) => {
      state.patch({ errorText })
      // after another choice, there is no error any more
      const retry = () => {
        if (file && page.alive && state.get().errorText) void take(file)
      }
      tools.showSnack(errorText, file && retry, page)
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
        // The form itself wasn't sent yet. So this is always an `ApiException`, which callers don't take for a lost
        // answer.
        throw isFailureTold(error)
          ? error
          : new ApiException(isRefusal(error) || !options.failure ? apiErrorTextOr(error, failure) : failure)
      } finally {
        isAwaited = false
      }
    },
  }
}
