import type { ReactNode, Ref } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './FormSection.module.css'

export interface FormSectionProps {
  title: string
  icon: IconName
  /** its number in the form, from 1 */
  number?: number
  description?: string
  /** at the right of the title, such as a count of entries */
  trailing?: ReactNode
  children: ReactNode
  /** The section must be filled in. */
  required?: boolean
  ref?: Ref<HTMLElement>
}

/** A card of a form: a heading with fields below it. */
export function FormSection(props: FormSectionProps) {
  const { title, icon, number, description, trailing, children, required, ref } = props
  return (
    <section ref={ref} className={styles.card}>
      <header className={styles.head}>
        <span className={styles.icon}>
          <Icon name={icon} size={18} />
        </span>
        <div className={styles.words}>
          <h2 className={styles.title}>
            {number !== undefined && <span className={styles.number}>{String(number).padStart(2, '0')}</span>}
            {title}
            {required && <span className={styles.required}> *</span>}
          </h2>
          {description && <p className={styles.description}>{description}</p>}
        </div>
        {trailing}
      </header>
      <div className={styles.body}>{children}</div>
    </section>
  )
}
