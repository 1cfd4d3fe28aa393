/*
 * Combines the shared wardrobe requests for phone themes with a `load` that reads the items and
 * the energy from one answer.
 */
import { apiGet, askObject } from '@/core/api'
import { wardrobeRequests } from '@/shared/wardrobe'
import { readPhoneTheme, readThemeCatalogue, type ThemeCatalogue } from './phoneTheme'

export const themeRequests = {
  ...wardrobeRequests('/phone-themes', readPhoneTheme, { purchase: '主题购买失败', equip: '主题应用失败' }),
  load: async (): Promise<ThemeCatalogue> =>
    readThemeCatalogue(await askObject('微聊主题暂时无法打开', apiGet('/phone-themes'))),
}
