/*
 * Stores what a user has set up for the simulated phone: the desktop theme, the style of replies
 * and the language model. Themes go through the shared wardrobe, which gets the list of wares and
 * functions to read and change what is worn. The chosen theme and model are kept in maps by user
 * id, with a default for users who haven't chosen yet, while the reply style lives in the shared
 * `replyStyles`.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { replyStyles } from '../../shared/replyStyles'
import { addWardrobe, type Ware, ware } from '../../shared/wardrobe'

interface Theme extends Ware {
  readonly colors: readonly [primary: string, secondary: string]
}

/**
 * Adds the two colors to an ordinary ware, so that themes can be sold like other wares.
 */
const theme = (code: string, name: string, price: number, colors: Theme['colors'], description: string): Theme => ({
  ...ware(code, name, price, description),
  colors,
})

const THEMES: readonly Theme[] = [
  theme('cloud_native', '原生晴空', 0, ['#818CF8', '#38BDF8'], '自定义壁纸与清透玻璃图标。'),
  theme('cream_town', '奶油小镇', 0, ['#7FB8A4', '#F3D9B1'], '刚出炉的面包香，和一整条街的早安。'),
  theme('milk_peach_journal', '蜜桃手账', 88, ['#F2A6A0', '#B9A6A3'], '把今天贴进本子里，明天再翻开。'),
  theme('strawberry_candy', '草莓糖纸', 60, ['#FF6F9C', '#FFB3CB'], '拆开一颗糖，桌面就甜了。'),
  theme('rainy_radio', '雨夜电台', 90, ['#5B8DEF', '#7FD1E8'], '窗外下着雨，主持人刚好放到你喜欢的歌。'),
  theme('star_voyage', '星际远航', 120, ['#7A6BFF', '#5FE3FF'], '舷窗外没有风，只有很慢的光。'),
  theme('forest_mail', '森林邮差', 60, ['#5FA777', '#C8E6B0'], '信走得很慢，但一定会到。'),
  theme('anime_afterglow', '放学后的晚霞', 90, ['#FF8FB1', '#7CC4FF'], '天桥、晚风，还有没说出口的那句话。'),
  theme('milk_paws', '牛奶爪爪', 60, ['#F58FB0', '#8FD9C4'], '每一个图标，都被踩过一下。'),
  theme('pixel_arcade', '像素街机', 120, ['#FFD35A', '#56DAD2'], '再投一枚币，这次一定通关。'),
]

/**
 * The ids that users may select. The default in `describeModels` must be one of them.
 */
const MODELS = ['DEEPSEEK_V4', 'GEMINI']

/** Settings of the simulated phone that the service stores: themes, and how agents reply in the messenger. */
export default function addPhoneDesktop(service: Service) {
  const { get, post } = service
  // Theme codes by user id, in memory. Users without an entry wear `cloud_native`.
  const worn = new Map<string, string>()
  const wornBy = (user: { id: string }) => worn.get(user.id) ?? 'cloud_native'
  addWardrobe(service, {
    path: '/phone-themes',
    wares: THEMES,
    worn: { get: wornBy, set: (user, code) => void worn.set(user.id, code) },
    gifts: ['milk_peach_journal'],
    // The code doubles as style key and as part of the asset path: `star_voyage` leads to
    // `star_voyage_wallpaper.webp`. Renaming a code therefore needs a renamed picture. Only
    // `cloud_native` has no wallpaper of its own.
    describe: ({ code, colors: [primaryHex, secondaryHex] }) => ({
      styleKey: code,
      primaryHex,
      secondaryHex,
      wallpaperAssetKey: code === 'cloud_native' ? '' : `assets/images/phone_themes/${code}_wallpaper.webp`,
      wallpaperImageUrl: '',
    }),
    describeUser: (user) => ({ equippedThemeCode: wornBy(user), equippedThemeStyleKey: wornBy(user) }),
  })

  get('/deziv/user-setting/reply-style', ({ user }) => replyStyles.of(user))
  post(
    '/deziv/user-setting/reply-style',
    { body: { bracketNarrationEnabled: 'bool?', agentVoiceEnabled: 'bool?' } },
    ({ user, body }) => {
      // Both switches are optional, and a missing one keeps its old value. `??` is needed here
      // because `||` would take an explicit false for a missing value.
      const old = replyStyles.of(user)
      const style = {
        bracketNarrationEnabled: body.bracketNarrationEnabled ?? old.bracketNarrationEnabled,
        agentVoiceEnabled: body.agentVoiceEnabled ?? old.agentVoiceEnabled,
      }
      replyStyles.set(user, style)
      return style
    },
  )

  const models = new Map<string, string>()
  const describeModels = (user: { id: string }) => {
    // Selected and effective model are the same, as nothing here replaces a user's choice.
    const model = models.get(user.id) ?? 'DEEPSEEK_V4'
    return { availableModels: MODELS.map((id) => ({ id })), selectedModel: model, effectiveModel: model }
  }
  get('/sim-phone/settings/model', ({ user }) => describeModels(user))
  post('/sim-phone/settings/model', { body: { model: 'text' } }, ({ user, body }) => {
    // Checked before storing, so the map only ever holds ids from `MODELS`.
    if (!MODELS.includes(body.model)) throw refuse(400, '这个模型暂时不可用')
    models.set(user.id, body.model)
    return describeModels(user)
  })
}
