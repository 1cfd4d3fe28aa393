import { haptic } from '@/platform/phone'
import { appearance } from '../appearance'
import type { PhoneTheme } from './phoneTheme'
import { isIllustrated, themeStyleOf } from './themeStyle'
import { showThemeToast } from './themes'

/** Some themes have their own desktop. Then the classic one isn't visible, and the message must explain it. */
export function classicDesktopOutcome(isClassic: boolean, equipped: PhoneTheme | undefined): string {
  if (!isClassic) return '已切换到新版桌面'
  return isIllustrated(themeStyleOf(equipped)) ? '已开启经典桌面，换回「原生晴空」后生效' : '已切换到经典桌面'
}

/** For the theme centre, which has its own kind of messages. */
export async function switchClassicDesktop(isClassic: boolean, equipped: PhoneTheme | undefined) {
  haptic()
  try {
    await appearance.change({ isClassic })
    showThemeToast(classicDesktopOutcome(isClassic, equipped))
  } catch (error) {
    console.error(error)
    showThemeToast('设置保存失败，请稍后重试')
  }
}
