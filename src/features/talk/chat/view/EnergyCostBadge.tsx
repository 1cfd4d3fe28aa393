import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { aiPricing } from '@/shared/pricing'
import { Icon } from '@/ui/Icon'
import styles from './EnergyCostBadge.module.css'

interface EnergyCostBadgeProps {
  label: string
  accent: string
  /** Long texts cost twice as much. */
  isLong: boolean
}

/** The price of generating texts, and the original price if there is a discount. */
export function EnergyCostBadge({ label, accent, isLong }: EnergyCostBadgeProps) {
  const { generationCost, generationOriginalCost, generationDiscountEnabled } = useHolder(aiPricing)
  const factor = isLong ? 2 : 1
  const isReduced = generationDiscountEnabled && generationCost < generationOriginalCost
  return (
    <p className={styles.badge} style={{ '--badge': accent } as CSSProperties}>
      <span className={styles.label}>{label}</span>
      <i className={styles.line} />
      <Icon name="bolt" size={13} />
      {isReduced && <s className={styles.before}>{generationOriginalCost * factor}</s>}
      <span className={styles.price}>{generationCost * factor} 能量</span>
    </p>
  )
}
