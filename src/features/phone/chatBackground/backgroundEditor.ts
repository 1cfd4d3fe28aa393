/*
 * Holds the state and the actions behind the background page. `choose` leads from the gallery
 * through cropping to the preview, while `save` and `clear` both run through `change`, which
 * admits one request at a time, reports the outcome and closes the page with a `BackgroundChange`.
 */
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { showToast, tellFailure } from '@/ui/feedback'
import { cropImage } from '@/ui/media/cropImage'
import { pickImage } from '@/ui/media/pickImage'
import { confirmInDialog } from '@/ui/sheets'
import type { BackgroundRequests } from './api'

/** The result of the page after a change. Without a change it is undefined. */
export interface BackgroundChange {
  readonly changed: true
  /**
   * Null after the default has been restored.
   */
  readonly chatBackgroundUrl: string | null
}

interface Picked {
  readonly picture: File
  /** A blob URL for the preview. */
  readonly address: string
}

/**
 * 1440 by 2560 is exactly 9:16, so a crop in this ratio reaches both limits together.
 */
const CROP = { title: '裁剪聊天背景', ratios: [9 / 16], maxWidth: 1440, maxHeight: 2560, quality: 90 } as const

export function createBackgroundEditor(page: Page, requests: BackgroundRequests, clearQuestion: string) {
  const picked = stateHolder<Picked | undefined>(undefined)
  const saving = stateHolder(false)
  let isChoosing = false

  // The holder gets its new value before the old blob URL is revoked, so the preview isn't left
  // pointing at a dead address.
  const show = (picture?: File) => {
    const old = picked.get()
    picked.set(picture && { picture, address: URL.createObjectURL(picture) })
    if (old) URL.revokeObjectURL(old.address)
  }
  // A blob URL keeps its file in memory until it is revoked, so the last one is released here.
  page.onClose(() => show())

  /** The user is told the outcome even after leaving the page. */
  async function change(request: () => Promise<string | null>, done: string, failure: string) {
    if (saving.get()) return
    saving.set(true)
    try {
      const chatBackgroundUrl = await request()
      showToast(done)
      page.close({ changed: true, chatBackgroundUrl } satisfies BackgroundChange)
    } catch (error) {
      tellFailure(error, failure, showToast)
    } finally {
      saving.set(false)
    }
  }

  return {
    picked,
    saving,
    async choose(): Promise<void> {
      // `isChoosing` covers the whole way through gallery and cropping, so a second tap can't open
      // another picker.
      if (isChoosing || saving.get()) return
      isChoosing = true
      try {
        const file = await pickImage('gallery', { quality: 95 })
        const picture = file && page.alive ? await cropImage(file, CROP) : undefined
        // After closing, the listener that revokes the address has already run, so a new one must
        // not be created.
        if (picture && page.alive) show(picture)
      } catch (error) {
        tellFailure(error, '选择背景图片失败', showToast)
      } finally {
        isChoosing = false
      }
    },
    async save(): Promise<void> {
      const picture = picked.get()?.picture
      if (picture) await change(() => requests.save(picture), '聊天背景已更新', '聊天背景保存失败')
    },
    async clear(): Promise<void> {
      const isSure = await confirmInDialog({
        title: '恢复默认背景',
        message: clearQuestion,
        yes: '恢复默认',
        yesTestId: 'background-clear-confirm',
      })
      if (!isSure) return
      const clear = async () => {
        await requests.clear()
        return null
      }
      await change(clear, '已恢复默认背景', '恢复默认背景失败')
    },
  }
}
