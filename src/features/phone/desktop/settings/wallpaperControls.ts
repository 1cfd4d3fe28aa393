/*
 * Carries out the wallpaper actions: choosing a preset, restoring the default, using a cropped
 * photo and deleting it. Presets go through `put`, while photos and deletion first wait for the
 * user's answer. Both ways end in `run`, which holds `isBusy` for the length of the change and
 * leaves the message to `tellChange`.
 */
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { tellFailure } from '@/ui/feedback'
import { cropImage } from '@/ui/media/cropImage'
import { pickImage } from '@/ui/media/pickImage'
import { findEquipped } from '../themes/phoneTheme'
import { themes } from '../themes/themes'
import { themePictureOf } from '../wallpaper/desktopWallpaper'
import { wallpaper } from '../wallpaper/wallpaper'
import type { WallpaperPreset } from '../wallpaper/wallpaperScenes'
import { confirmPictureDeletion } from './DeleteWallpaperSheet'
import { showSettingFailure, tellChange } from './settingsMessages'

const SAVE_FAILED = '壁纸保存失败，请稍后重试'

/** While the user has a theme with its own wallpaper, the chosen one isn't visible. So the message must explain it. */
const tellWhereSeen = (done: string) =>
  themePictureOf(findEquipped(themes.state.get().value)) ? '壁纸已保存，换回「原生晴空」后生效' : done

/** The actions of the wallpaper settings. Only one can run at a time. */
export function createWallpaperControls(page: Pick<Page, 'alive'>) {
  const isBusy = stateHolder(false)
  // While the wallpaper is still loading its value is undefined, and a tap does nothing.
  const isReady = () => !isBusy.get() && wallpaper.state.get().value !== undefined
  void wallpaper.ensure()
  void themes.ensure()

  async function run(change: () => Promise<void>, done: string, failed: string) {
    // Checked again here because `pick` and `remove` have waited for the user since their own
    // check, and another change may have begun meanwhile.
    if (!isReady()) return
    isBusy.set(true)
    await tellChange(page, change, { done, failed })
    // Also reached after a failed change, because `tellChange` catches its error.
    isBusy.set(false)
  }
  async function put(preset: WallpaperPreset, done: string, failed: string) {
    // `run` would ignore the tap if not ready, so it must not be felt either.
    if (isReady()) haptic('selection')
    await run(() => wallpaper.choosePreset(preset), tellWhereSeen(done), failed)
  }
  return {
    isBusy,
    choose: (preset: WallpaperPreset) => put(preset, '壁纸已应用', SAVE_FAILED),
    restore: () => put('aurora', '已恢复默认壁纸', '恢复失败，请稍后重试'),

    async pick() {
      if (!isReady()) return
      haptic('selection')
      try {
        const photo = await pickImage('gallery', { quality: 95 })
        // Without a photo, or after the user has left the page, no crop view opens.
        if (!photo || !page.alive) return
        const limits = { maxWidth: 1080, maxHeight: 1920, quality: 90 }
        const picture = await cropImage(photo, { title: '裁剪桌面壁纸', ratios: [9 / 16], ...limits })
        if (picture) await run(() => wallpaper.usePicture(picture), tellWhereSeen('自定义壁纸已应用'), SAVE_FAILED)
      } catch (error) {
        // for example if the file isn't a picture
        tellFailure(error, SAVE_FAILED, showSettingFailure)
      }
    },

    async remove() {
      if (!isReady() || !(await confirmPictureDeletion())) return
      // The haptic feedback is part of the change, so it follows a successful deletion and not the
      // tap.
      const remove = async () => {
        await wallpaper.deletePicture()
        haptic('medium')
      }
      await run(remove, '自定义壁纸已删除', '删除失败，请稍后重试')
    },
  }
}
