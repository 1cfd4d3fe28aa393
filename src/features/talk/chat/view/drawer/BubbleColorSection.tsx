/*
 * Draws the color setting for one side's bubbles, with presets and two buttons that open the same
 * color picker. The component keeps no color of its own: it reports a choice through onPick, and
 * the check mark moves once the parent passes that color back as current. Colors are handled as
 * numbers and become CSS only in paint.
 */
import type { CSSProperties } from 'react'
import { haptic } from '@/platform/phone'
import { pickColor } from '@/ui/form/ColorPickerSheet'
import { type ArgbColor, cssColor } from '@/ui/form/color'
import { Icon } from '@/ui/Icon'
import styles from './BubbleColorSection.module.css'

interface BubbleColorSectionProps {
  title: string
  description: string
  current: ArgbColor
  /**
   * No color may occur twice, because it is also the React key of its swatch.
   */
  presets: readonly ArgbColor[]
  onPick: (color: ArgbColor) => void
}

/**
 * The cast is needed because CSSProperties doesn't know custom properties.
 */
const paint = (color: ArgbColor) => ({ '--paint': cssColor(color) }) as CSSProperties

/** Lets the user choose the color of one side's bubbles, from presets or with a color picker. */
export function BubbleColorSection({ title, description, current, presets, onPick }: BubbleColorSectionProps) {
  const mix = async () => {
    // undefined means that no color was chosen. A test for truthiness would also reject 0, which
    // is transparent black.
    const color = await pickColor(title, current)
    if (color !== undefined) onPick(color)
  }
  // The section's --paint is inherited by its content, and each preset overrides it with its own
  // color. If the current color equals no preset, no swatch is marked.
  return (
    <section className={styles.section} style={paint(current)}>
      <header className={styles.head}>
        <span className={styles.current} />
        <div className={styles.words}>
          <h4>{title}</h4>
          <p>{description}</p>
        </div>
        <button type="button" className={styles.custom} onClick={() => void mix()}>
          <Icon name="palette" size={13} />
          自定义
        </button>
      </header>
      <div className={styles.swatches}>
        {presets.map((color, place) => (
          <button
            key={color}
            type="button"
            className={styles.swatch}
            style={paint(color)}
            aria-label={`${title} ${place + 1}`}
            aria-pressed={color === current}
            onClick={() => {
              haptic('selection')
              onPick(color)
            }}
          >
            {color === current && <Icon name="check" size={16} />}
          </button>
        ))}
        <button
          type="button"
          className={`${styles.swatch} ${styles.rainbow}`}
          aria-label={`自定义${title}`}
          onClick={() => void mix()}
        >
          <Icon name="colorize" size={15} />
        </button>
      </div>
    </section>
  )
}
