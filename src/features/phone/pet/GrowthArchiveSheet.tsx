/*
 * Opens a bottom sheet that lists the pet's name, adoption date, stage, level and total
 * experience.
 */
import { IconButton } from '@/ui/buttons'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { formatDate } from '@/ui/text/times'
import type { Pet } from './petState'
import styles from './sheets.module.css'

/**
 * The labels double as React keys, so they must differ.
 */
const rowsOf = ({ name, adoptedAt, stage, level, experience }: Pet) => [
  ['名字', name],
  ['相遇', adoptedAt ? formatDate(adoptedAt, '.') : '今天'],
  ['阶段', stage],
  ['等级', `Lv.${level}`],
  ['累计成长', experience],
]

/**
 * The sheet keeps the `pet` it was opened with and subscribes to nothing, so later changes show
 * only when it is opened again.
 */
export function showGrowthArchive(pet: Pet): void {
  void showAppSheet(({ close }) => (
    <AppBottomSheet padding="0 22px 26px" testId="pet-archive">
      <header className={styles.head}>
        <h2>成长档案</h2>
        <IconButton icon="close" size={21} label="关闭" onTap={close} />
      </header>
      <dl className={styles.archive}>
        {rowsOf(pet).map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </AppBottomSheet>
  ))
}
