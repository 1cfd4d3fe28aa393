/*
 * Shows the settings of the phone in one scrolling page: appearance, reply model, reply style, app
 * lock and wallpaper. Each section reads its own state, so the page itself only tracks whether the
 * large title has scrolled away. The switches for appearance save through `changeSetting`, which
 * gets the page and the texts for success and failure.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { openAppLockPage } from '@/features/phone/appLock'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { appearance } from '../appearance'
import { DesktopBackButton } from '../home/DesktopBackButton'
import { classicDesktopOutcome } from '../themes/switchClassicDesktop'
import { useEquippedTheme } from '../themes/useThemeStyle'
import styles from './PhoneSettingsPage.module.css'
import { ReplyModelSection } from './ReplyModelSection'
import { ReplyStyleSection } from './ReplyStyleSection'
import { PhoneSwitchRow, SettingsRow, SettingsSection } from './SettingsPieces'
import { changeSetting } from './settingsMessages'
import palette from './settingsPalette.module.css'
import { WallpaperSections } from './WallpaperSections'

/** How far the large title scrolls before the bar shows it. */
const TITLE_HEIGHT = 34

export default function PhoneSettingsPage() {
  // Turns true above 34 pixels, so at 34 the bar is still plain and at 35 it shows the title.
  // Scroll events that give the same answer don't render the page again. When false, the attribute
  // is left out, since React would otherwise write it as the text "false".
  const [isScrolled, setScrolled] = useState(false)
  return (
    <div className={`${palette.palette} ${styles.page}`}>
      <header className={styles.bar} data-scrolled={isScrolled || undefined}>
        <DesktopBackButton />
        <span className={styles.barTitle} aria-hidden="true">
          设置
        </span>
      </header>
      <ScrollArea
        className={styles.body}
        area={{ onScroll: ({ currentTarget }) => setScrolled(currentTarget.scrollTop > TITLE_HEIGHT) }}
      >
        <h1 className={styles.title}>设置</h1>
        <AppearanceSection />
        <ReplyModelSection />
        <ReplyStyleSection />
        <SettingsSection title="交给 ta 管着">
          <SettingsRow
            icon="lock"
            tile={['#7d7aff', '#5856d6']}
            title="应用锁"
            subtitle="把想少刷的应用交给 ta，之后得哄 ta 才放你进去"
            onTap={() => void openAppLockPage()}
          />
        </SettingsSection>
        <WallpaperSections />
      </ScrollArea>
    </div>
  )
}

function AppearanceSection() {
  const page = usePage()
  const { value } = useHolder(appearance.state)
  // Only needed for the message after switching the classic desktop, which depends on the equipped
  // theme.
  const equipped = useEquippedTheme()
  // Until the appearance is loaded, both switches look off. They also get no `onChange` then, so a
  // tap can't save a change based on these placeholders.
  const { isNight, isClassic } = value ?? { isNight: false, isClassic: false }
  // Takes only the field that changes, such as `{ isNight: true }`, so one switch doesn't send the
  // other one's value.
  const change = (fields: Parameters<typeof appearance.change>[0], done: string) =>
    void changeSetting(page, () => appearance.change(fields), { done, failed: '显示设置保存失败，请稍后重试' })
  return (
    <SettingsSection title="显示与亮度">
      <PhoneSwitchRow
        icon="dark_mode"
        tile={['#6c7bff', '#3f49c8']}
        title="夜间模式"
        subtitle="降低白色亮度，适合夜间使用"
        value={isNight}
        onChange={value && ((next) => change({ isNight: next }, next ? '夜间模式已开启' : '夜间模式已关闭'))}
        testId="night-mode-switch"
      />
      <PhoneSwitchRow
        icon="phone_iphone"
        tile={['#5ac8fa', '#1e8fe0']}
        title="经典桌面"
        subtitle={isClassic ? '正在使用改版前的桌面，关掉换回新版' : '换回改版前的桌面：深色壁纸、方块图标和日期卡片'}
        value={isClassic}
        onChange={value && ((next) => change({ isClassic: next }, classicDesktopOutcome(next, equipped)))}
        testId="classic-desktop-switch"
      />
    </SettingsSection>
  )
}
