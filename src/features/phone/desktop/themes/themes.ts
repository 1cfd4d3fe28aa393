/*
 * Sets up the phone themes as a wardrobe, which does the buying and applying with the requests,
 * texts and feedback given here. The result joins the loaded catalogue with these actions.
 */
import { perUser } from '@/core/perUser'
import { haptic } from '@/platform/phone'
import { createWardrobe } from '@/shared/wardrobe'
import { showToast } from '@/ui/feedback'
import { themeRequests } from './api'
import type { PhoneTheme, ThemeCatalogue } from './phoneTheme'

export const showThemeToast = (text: string) => showToast(text, { place: 'centre' })

/** The themes that the user has or can buy. The desktop uses the equipped one. */
export const themes = perUser(() => {
  const { catalogue, state, canBegin, wear, buy } = createWardrobe<PhoneTheme, ThemeCatalogue>({
    name: 'theme',
    ...themeRequests,
    texts: {
      bought: '主题已永久解锁',
      duplicate: '这个主题已经拥有',
      buyFailed: '主题应用失败，请稍后重试',
      worn: () => '主题已应用',
      boughtAndWorn: '主题已永久解锁并应用',
      wearFailed: '主题应用失败，请稍后重试',
    },
    tell: showThemeToast,
    onWorn: () => haptic('medium'),
  })
  // The wardrobe's `state` is named `work` here, because `state` is already that of the catalogue,
  // from which others read the themes.
  return { ...catalogue, work: state, canBegin, wear, buy }
})
