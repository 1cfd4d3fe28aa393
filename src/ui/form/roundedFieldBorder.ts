import type { CSSProperties } from 'react'
import styles from './fieldBorder.module.css'

/** The border of a text field, for the element around it: violet while the user types, red for an error. */
export function roundedFieldBorder(radius: number): { className: string; style: CSSProperties } {
  return { className: styles.field ?? '', style: { '--field-round': `${radius}px` } as CSSProperties }
}
