import { haptic } from '@/platform/phone'
import { appearance } from '../appearance'
import type { PhoneTheme } from './phoneTheme'
import { isIllustrated, themeStyleOf } from './themeStyle'
import { showThemeToast } from './themes'

/** From the theme centre, where people may wonder why nothing changes: some themes have a desktop of their own. */
export async function switchClassicDesktop(isClassic: boolean, equipped: PhoneTheme | undefined) {
  haptic()
  try {
    await appearance.change({ isClassic })
    if (!isClassic) showThemeToast('已切换到新版桌面')
    else if (isIllustrated(themeStyleOf(equipped))) showThemeToast('已开启经典桌面，换回「原生晴空」后生效')
    else showThemeToast('已切换到经典桌面')
  } catch (error) {
    console.error(error)
    showThemeToast('设置保存失败，请稍后重试')
  }
}
