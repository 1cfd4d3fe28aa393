import { type CSSProperties, useState } from 'react'
import { haptic } from '@/platform/phone'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { showAppSheet } from '@/ui/sheets'
import styles from './ColorPickerSheet.module.css'
import { type ArgbColor, argbToHsv, cssColor, type HsvColor, hsvToArgb } from './color'
import { Slider } from './Slider'

interface ColorPickerSheetProps {
  /** what the color is for */
  label: string
  initialColor: ArgbColor
  /** gets the chosen color, or nothing when it stays as it was */
  onClose: (color?: ArgbColor) => void
}

interface SliderRow {
  label: string
  part: keyof HsvColor
  min: number
  max: number
}

const SLIDERS: readonly SliderRow[] = [
  { label: '色相', part: 'hue', min: 0, max: 360 },
  { label: '饱和', part: 'saturation', min: 0, max: 1 },
  { label: '亮度', part: 'brightness', min: 0.12, max: 1 },
  // text on a more transparent bubble can't be read
  { label: '透明', part: 'opacity', min: 0.8, max: 1 },
]

const SWATCH_HUES = Array.from({ length: 18 }, (_, index) => index * 20)

function ColorPickerSheet({ label, initialColor, onClose }: ColorPickerSheetProps) {
  const [color, setColor] = useState(() => {
    const first = argbToHsv(initialColor)
    return { ...first, opacity: Math.max(0.8, first.opacity) }
  })
  const current = cssColor(hsvToArgb(color))
  return (
    <section className={styles.sheet}>
      <div data-sheet-handle>
        <span className={styles.grip} />
        <header className={styles.head}>
          <span className={styles.sample} style={{ '--color': current } as CSSProperties} />
          <div>
            <h2 className={styles.title}>自定义{label}</h2>
            <p className={styles.hint}>拖动滑块调整色相、饱和度、亮度和透明度</p>
          </div>
        </header>
      </div>
      <div className={styles.sliders}>
        {SLIDERS.map((row) => (
          <div key={row.part} className={styles.row}>
            <span className={styles.name}>{row.label}</span>
            <Slider
              label={row.label}
              value={color[row.part]}
              min={row.min}
              max={row.max}
              onChange={(value) => setColor((before) => ({ ...before, [row.part]: value }))}
            />
          </div>
        ))}
      </div>
      <div className={styles.swatches}>
        {SWATCH_HUES.map((hue) => {
          const swatch = hsvToArgb({ hue, saturation: 0.68, brightness: 0.92, opacity: color.opacity })
          return (
            <button
              key={hue}
              type="button"
              className={styles.swatch}
              style={{ background: cssColor(swatch) }}
              aria-label={`色相 ${hue}`}
              onClick={() => {
                haptic('selection')
                setColor(argbToHsv(swatch))
              }}
            />
          )
        })}
      </div>
      <div className={styles.buttons}>
        <SecondaryButton label="取消" onTap={() => onClose()} />
        <PrimaryButton label="应用颜色" onTap={() => onClose(hsvToArgb(color))} />
      </div>
    </section>
  )
}

/** Lets the user choose a color. Undefined when the old one stays. */
export function pickColor(label: string, initialColor: ArgbColor): Promise<ArgbColor | undefined> {
  haptic('selection')
  return showAppSheet<ArgbColor>(
    ({ close }) => <ColorPickerSheet label={label} initialColor={initialColor} onClose={close} />,
    { heightShare: 1 },
  )
}
