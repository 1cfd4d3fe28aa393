/*
 * Offers the user's next step: to refuse or bid during the bidding, and to pass or play cards
 * afterwards. Whether the buttons can be tapped depends on the table's holders for the right to
 * act and the chosen cards, and taps go back to the table's methods. While the opponents act, a
 * waiting text takes the place of the buttons, and a finished match leaves an empty bar.
 */
import { useHolder } from '@/core/holders'
import { ActionButton } from '@/ui/buttons'
import styles from './ActionBar.module.css'
import { isFinished, type LandlordMatch } from './landlordMatch'
import type { LandlordTable } from './landlordTable'

interface TableButtonProps {
  label: string
  isMain?: boolean
  testId: string
  /** undefined or false while the button is disabled */
  onTap: (() => void) | undefined | false
}

const TableButton = ({ label, isMain, testId, onTap }: TableButtonProps) => (
  <ActionButton
    label={label}
    className={isMain ? styles.main : styles.other}
    testId={testId}
    onTap={onTap || undefined}
  >
    {label}
  </ActionButton>
)

interface ActionBarProps {
  match: LandlordMatch
  /** as the table shows it, which may be behind `match` */
  isBidding: boolean
  table: LandlordTable
}

export function ActionBar({ match, isBidding, table }: ActionBarProps) {
  const canAct = useHolder(table.canAct)
  const isBusy = useHolder(table.state).busy !== undefined
  const { size } = useHolder(table.chosen)
  // The returns come after all hooks, because React needs the same hooks in each render.
  if (isFinished(match)) return <div className={styles.empty} />
  // the buttons stay visible while a move is being sent
  if (!canAct && !isBusy) return <p className={styles.waiting}>{isBidding ? '等待对手叫地主…' : '等待对手出牌…'}</p>
  if (isBidding)
    return (
      <div className={styles.bar}>
        <TableButton label="不叫" testId="ddz-refuse" onTap={canAct && (() => void table.bid(false))} />
        <TableButton label="叫地主" isMain testId="ddz-bid" onTap={canAct && (() => void table.bid(true))} />
      </div>
    )
  // With no cards in the trick there is nothing to pass on, so the left button is disabled and
  // tells the user to lead.
  const isLeading = match.trickCards.length === 0
  return (
    <div className={styles.bar}>
      <TableButton
        label={isLeading ? '你先出' : '不要'}
        testId="ddz-pass"
        onTap={canAct && !isLeading && (() => void table.pass())}
      />
      <TableButton
        label={size > 0 ? `出牌 (${size})` : '选择要出的牌'}
        isMain
        testId="ddz-play"
        onTap={canAct && size > 0 && (() => void table.play())}
      />
    </div>
  )
}
