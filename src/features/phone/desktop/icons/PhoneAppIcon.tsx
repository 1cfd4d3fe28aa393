import { type CSSProperties, useState } from 'react'
import { assetUrl } from '@/ui/assetUrl'
import { Icon, type IconName } from '@/ui/Icon'
import { isIllustrated, type ThemeStyle } from '../themes/themeStyle'
import { useThemeStyle } from '../themes/useThemeStyle'
import styles from './PhoneAppIcon.module.css'

/** Inlined into the code, so that the desktop's first frame shows all icons without a request for each. */
const drawings = import.meta.glob<string>('/src/ui/assets/sim_icons_a/*.svg', {
  eager: true,
  import: 'default',
  query: '?inline',
})

interface PhoneAppIconProps {
  /** an app of the phone, or anything else with an icon and a color, such as a game */
  app: { readonly id?: string; readonly icon: IconName; readonly color: string }
  size?: number
  /** the size of the symbol, if there is no drawing */
  glyph?: number
  /** by default the equipped theme */
  theme?: ThemeStyle
}

/** The icon of an app in the style of the theme. */
export const PhoneAppIcon = ({ theme, ...icon }: PhoneAppIconProps) =>
  theme ? <ThemedIcon {...icon} theme={theme} /> : <EquippedIcon {...icon} />

/** A separate component, because the desktop has many icons and already knows its theme. */
const EquippedIcon = (icon: Omit<PhoneAppIconProps, 'theme'>) => <ThemedIcon {...icon} theme={useThemeStyle()} />

function ThemedIcon({ app, size = 60, glyph = 28, theme: style }: PhoneAppIconProps & { theme: ThemeStyle }) {
  const id = app.id?.toLowerCase() ?? ''
  const drawing = drawings[`/src/ui/assets/sim_icons_a/${id}.svg`]
  const picture =
    drawing && isIllustrated(style) ? assetUrl(`assets/images/phone_themes/${style.key}_${id}.webp`) : undefined
  const [broken, setBroken] = useState<string>()
  const box = {
    '--size': `${size}px`,
    '--glyph': `${glyph}px`,
    '--app': app.color,
    '--primary': style.primary,
    '--secondary': style.secondary,
  }

  if (picture && picture !== broken)
    return (
      <span className={styles.picture} data-theme={style.key} data-dark={style.isDark} style={box as CSSProperties}>
        <img src={picture} alt="" draggable={false} onError={() => setBroken(picture)} />
      </span>
    )
  if (drawing && !isIllustrated(style) && !style.isClassic)
    return (
      <span className={styles.drawing} style={box as CSSProperties}>
        <img src={drawing} alt="" draggable={false} />
      </span>
    )
  return (
    <span className={styles.tile} data-theme={style.key} style={box as CSSProperties}>
      <Icon name={app.icon} size={glyph} />
    </span>
  )
}
