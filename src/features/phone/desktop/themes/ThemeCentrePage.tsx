/*
 * Shows the theme centre: a large preview, the switch for the classic desktop and the list where
 * themes are bought and applied. The page loads the catalogue and hands its items and energy to
 * `ThemeShop`, whose own state is just the code of the tapped theme. Buying and applying go
 * through `themes`, whereas the switch changes `appearance`, which the preview follows too.
 */
import { useState } from 'react'
import { useFreshlyLoaded, useHolder } from '@/core/holders'
import { confirmPurchase, isUsable, WareList } from '@/shared/wardrobe'
import { Icon } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { SettingSwitchRow } from '@/ui/SettingRows'
import { UnloadedView } from '@/ui/UnloadedView'
import { appearance } from '../appearance'
import { findEquipped, type PhoneTheme } from './phoneTheme'
import { switchClassicDesktop } from './switchClassicDesktop'
import styles from './ThemeCentrePage.module.css'
import { ThemePreviewPhone, ThemeThumbnail } from './ThemePreview'
import { themes } from './themes'

export default function ThemeCentrePage() {
  // the desktop has loaded the themes long ago, and the user's energy may have changed since
  const { value, error } = useFreshlyLoaded(themes)
  const load = () => themes.refresh()
  const balance = value && (
    <span className={styles.bolt} title={`剩余 ${value.energy} 能量`}>
      <Icon name="bolt" size={21} label={`剩余 ${value.energy} 能量`} />
    </span>
  )
  // A failed refresh keeps the loaded themes and puts a banner above them. `UnloadedView` takes
  // over while there is no value at all.
  return (
    <PageFrame title="微聊主题" actions={balance} className={styles.page} fixed={!value} onRefresh={load}>
      {value ? (
        <>
          {Boolean(error) && <RefreshFailedBanner onRetry={() => void load()} />}
          <ThemeShop items={value.items} energy={value.energy} />
        </>
      ) : (
        <UnloadedView holder={themes} failedText="微聊主题暂时无法打开" icon="palette_outlined" />
      )}
    </PageFrame>
  )
}

function ThemeShop({ items, energy }: { items: readonly PhoneTheme[]; energy: number }) {
  const { busyId } = useHolder(themes.work)
  const { value: look } = useHolder(appearance.state)
  // Holds the code and not the theme, so that the preview is looked up in the newest `items` after
  // each load.
  const [chosen, setChosen] = useState<string>()
  const equipped = findEquipped({ items, energy })
  // The tapped theme comes first, then the equipped one, then the first of the list. With items A
  // and B, B equipped and nothing tapped, this is B. An empty list gives undefined, and the header
  // below falls back to its default texts.
  const previewed = items.find(({ code }) => code === chosen) ?? equipped ?? items[0]
  // False until the appearance is loaded. The switch gets no `onChange` during that time, so this
  // provisional value can't be saved.
  const isClassic = look?.isClassic ?? false

  async function act(theme: PhoneTheme) {
    // `canBegin` is asked before the confirmation, so no purchase sheet opens for a theme that
    // couldn't be bought now.
    if (theme.equipped || !themes.canBegin(theme.id)) return
    if (!isUsable(theme) && !(await confirmPurchase(theme, '背景与应用图标会一起更换。', 'theme-buy'))) return
    await (isUsable(theme) ? themes.wear(theme) : themes.buy(theme))
    // Reads the state again, since `theme` is still the object from before the request. If the
    // theme wasn't applied, the preview stays where it was.
    if (findEquipped(themes.state.get().value)?.id === theme.id) setChosen(theme.code)
  }
  // The `key` of the preview contains the theme's code and the classic flag, so a change of either
  // mounts a new phone instead of updating the old one.
  return (
    <div className={styles.shop}>
      <section className={styles.current}>
        <header>
          <h2>{previewed?.name ?? '原生晴空'}</h2>
          <span className={styles.energy}>剩余 {energy} 能量</span>
        </header>
        <p>{previewed?.description || '自定义壁纸与清透玻璃图标'}</p>
        <ThemePreviewPhone
          key={`${previewed?.code ?? 'default'}-${isClassic}`}
          theme={previewed}
          isClassic={isClassic}
        />
      </section>
      <div className={styles.classic}>
        <SettingSwitchRow
          icon="phone_iphone"
          title="经典桌面"
          subtitle="换回改版前的桌面：深色流光壁纸、方块图标和日期卡片。用「原生晴空」时生效，免费。"
          value={isClassic}
          onChange={look && ((wanted) => void switchClassicDesktop(wanted, equipped))}
          testId="theme-center-classic-switch"
        />
      </div>
      <WareList
        title="主题衣橱"
        items={items}
        sample={(theme) => <ThemeThumbnail theme={theme} />}
        previewed={previewed}
        onPreview={({ code }) => setChosen(code)}
        onAct={(theme) => void act(theme)}
        isBusy={({ id }) => busyId === id}
        wearLabel="应用"
        empty={{ icon: 'palette_outlined', title: '还没有已拥有的主题' }}
        testId="theme"
      />
    </div>
  )
}
